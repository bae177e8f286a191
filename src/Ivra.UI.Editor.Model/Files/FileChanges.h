#pragma once
#include <set>

#include "Ivra.UI.Editor.Model/Files/FileMark.h"

namespace Ivra::UI::Editor {

/// An item's file or folder, with the side files that go where it goes. Their names begin with its stem.
struct FileGroup {
  FilePath Folder;
  /// Of "1 - Sales.pdf": "1 - Sales" and ".pdf". `ResourceService::ExtensionOf` tells where one ends.
  QString Stem;
  QString Extension;
  QStringList SideFiles;
  /// Those that others have written since the folder was read go along, too.
  bool TakesNew = false;
  /// No other file in the folder had this stem when it was deleted.
  bool IsAlone = false;

  QString Name() const { return Stem + Extension; }
  QStringList AllNames() const { return QStringList(Name()) + SideFiles; }
};

/// What lies in a folder, by folded names.
using FolderNames = std::map<QString, QString>;

/// One rename, which is all that ever happens to the user's files.
struct FileStep {
  FilePath From;
  FilePath To;
  /// Set where a file takes another's place: a copy of that other.
  FilePath Replaced;
  /// Set where something new arrives: undo may only take away what still is that.
  std::optional<FileMark> New;
};

/// What an action did to the disk, and so all that undo needs to know.
struct FileJournal {
  std::vector<FileStep> Steps;
  /// Places in the bin that only this action uses.
  std::vector<FilePath> Binned;
  /// Whole items, whose files the steps take away in this order.
  std::vector<FileGroup> Deleted;
};

/// Something went wrong, and what was done before that could not be taken back. The message names the files.
class HalfDoneException final : public IOException {
 public:
  using IOException::IOException;
};

/// One action's work on the disk. First all that is new is made in the editor's bin, whole and flushed; then `Commit`
/// carries out the planned renames, or none of them. It waits for the disk: use it on the pool.
class FileChanges {
 public:
  /// The endings are those of `ResourceService::SideFileEndings`.
  explicit FileChanges(FilePath bin, QStringList sideFileEndings = {})
      : _bin(std::move(bin)), _sideFileEndings(std::move(sideFileEndings)) {}
  FileChanges(const FileChanges&) = delete;
  /// Whatever was not committed leaves no trace.
  ~FileChanges();

  // These make something new, and give its place in the bin.

  /// Only the name's extension counts so far.
  FilePath MakeCopy(const FilePath& source, const QString& name, const std::stop_token& token = {},
                    const Disk::CopyProgress& progress = {});
  FilePath MakeFile(const QString& name, QByteArrayView contents);
  FilePath MakeFolder(const QString& name);
  /// For what somebody else writes there. It is flushed here, and then belongs to this action.
  FilePath Adopt(const FilePath& placeInBin);
  /// Gives what was made another name in the bin: a side file's begins with its item's stem.
  void RenameMade(const FilePath& made, const QString& name);

  // These plan.

  void Rename(const FilePath& from, const FilePath& to) { _steps.push_back({from, to, {}, {}}); }
  /// From its place in the bin.
  void Bring(const FilePath& made, const FilePath& to) { _steps.push_back({made, to, {}, FileMark::Of(made)}); }
  void Remove(const FilePath& path);
  void Remove(FileGroup group);
  /// The file has the old content or the new at any moment.
  void Replace(const FilePath& file, QByteArrayView contents);

  struct Arranged {
    FileGroup Group;
    /// What its names are to begin with, unless they are taken: then that gets a " (1)".
    QString Stem;
  };
  /// Puts all of them into the folder, whether they lie in it already or not, and gives their new names in this order.
  /// Items of one stem would share their side files, so a stem that has some counts as taken too.
  std::vector<FileGroup> Arrange(const FilePath& folder, std::vector<Arranged> groups);

  /// Throws if it fails, and then has taken back what it did; or else with a `HalfDoneException`.
  FileJournal Commit();

  /// Gives back every name and byte, or throws and has changed nothing: then it may be tried again.
  /// It neither overwrites nor deletes what came from elsewhere. What lay in a folder that another editor has numbered
  /// since goes there. For deleted items, a folder that is gone is made anew. Gives those that are back under free
  /// names, as others have theirs by now. Where only an item's side files were changed, `owner` is that item.
  static std::vector<FilePath> Undo(const FilePath& bin, FileJournal journal, const QStringList& sideFileEndings,
                                    const FilePath& owner);

  /// Carries out the renames that a program was at when it died. Where somebody else has taken a name since, the item
  /// gets another. False if the bin still holds what could not be put in its place.
  static bool FinishInterrupted(const FilePath& bin, const QStringList& sideFileEndings);

 private:
  FilePath newPlace(const QString& name);
  const FolderNames& namesIn(const FilePath& folder);
  void takeNew(FileGroup& group);
  FilePath placeToday(const FilePath& path);
  void findToday(std::vector<FileStep>& steps, const FilePath& owner);
  void run(const std::vector<FileStep>& steps, bool isUndo);

  FilePath _bin;
  QStringList _sideFileEndings;
  std::map<FilePath, FolderNames> _names;
  std::vector<FileStep> _steps;
  std::vector<FilePath> _binned;
  std::vector<FileGroup> _deleted;
  std::set<FilePath> _renamed;          // By the action that is undone: these had several names while it ran.
  std::map<FilePath, FilePath> _today;  // Where its folders are by now.
  bool _keepsBinned = false;
};

}  // namespace Ivra::UI::Editor
