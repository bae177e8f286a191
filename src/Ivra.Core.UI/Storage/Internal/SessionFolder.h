#pragma once

#include <QHash>

#include "Ivra.Core.UI/Storage/Internal/PackagePlace.h"
#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/Internal/SessionRecord.h"
#include "Ivra.Framework/Storage/Disk/ProcessLock.h"

namespace Ivra::Core::UI {

/// "imports.json": which imported files have come and gone since the last save.
struct ImportsToUndo {
  struct File {
    /// From the session's folder, for one that lies in there.
    QString Path;
    /// Where the user's only copy came from; empty for a copy.
    QString TakenFrom;

    bool operator==(const File&) const = default;
    static void Fields(auto& field, auto& self) {
      field("Path", self.Path);
      field("TakenFrom", self.TakenFrom);
    }
  };
  /// Those that are in no save yet: they end with the session. Once the package has changed, by whomever, that is no
  /// longer so for those beside it, as they may be part of it.
  std::vector<File> Files;
  /// More of them, in what earlier versions have written.
  std::vector<File> Sheltered;
  /// Of removed items, from the project's folder: "imported/Photo.jpg". They stay there until a save.
  QStringList Removed;
  /// The names of items whose files were on their way. Their user has to import them again.
  QStringList Interrupted;
  /// That the package had: see `PackagePlace::Saves`. Empty where there is none.
  QString LastSave;

  static void Fields(auto& field, auto& self) {
    field("Files", self.Files);
    field("Sheltered", self.Sheltered);
    field("Removed", self.Removed);
    field("Interrupted", self.Interrupted);
    field("PackageDate", self.LastSave);  // As in `PackagePlace`.
  }
};

/// One session on the disk, which no other program takes while this object lives. For the pool, one job at a time.
/// Without "meta.json" a session counts for nothing: that file is written last and deleted first.
class SessionFolder {
 public:
  static std::shared_ptr<SessionFolder> Create(const QDateTime& now);
  /// All that no running program holds, the latest first. These wait to be recovered.
  static std::vector<std::shared_ptr<SessionFolder>> TakeAbandoned();
  /// In the same way, those that only their user may open again.
  static std::vector<std::shared_ptr<SessionFolder>> TakeSetAside();
  /// Deletes what was imported on a shared computer into sessions that have ended with the login, or with the power.
  /// For a program that has no session yet.
  static void ForgetLostImports();

  SessionFolder(FilePath path, Disk::ProcessLock lock) : _path(std::move(path)), _lock(std::move(lock)) {}

  const FilePath& Path() const { return _path; }

  /// Each is nothing where there is no such file.
  std::optional<SessionRecord> ReadRecord() const;
  /// The same, as far as a damaged one can be read.
  std::optional<SessionRecord> SalvageRecord() const;
  std::optional<QByteArray> ReadState() const;
  std::optional<QDateTime> ReadDateOfState() const;
  std::optional<PackagePlace> ReadPlace() const;

  void WriteRecord(const SessionRecord& record) const;
  void WriteState(const QByteArray& text) const;
  /// Writes only if it has changed.
  void WritePlace(const std::optional<PackagePlace>& place) const;

  /// Adds the package's last save.
  void WriteUnsavedImports(ImportsToUndo imports) const;
  /// All paths are whole. Without the files beside a package that has changed, or was away.
  ImportsToUndo ReadUnsavedImports() const;
  /// What recovered work needs of the files in here: those that are in no save, and the `SharedFileCopies`.
  QList<FilePath> FilesToRecover() const;

  /// After this it is never offered again. Neither fails: that is logged.
  void Invalidate() const;
  /// Undoes unsaved imports first, and stays if it cannot. From then on, this object holds it no more.
  void Delete();
  /// Puts it where no program recovers it by itself. A failure is only logged.
  void SetAside();
  void TakeBack() { moveInto(ProjectFolders::SessionsFolder()); }

 private:
  void moveInto(const FilePath& folder);
  std::optional<QByteArray> read(const char* name) const;

  FilePath _path;
  std::optional<Disk::ProcessLock> _lock;
};

}  // namespace Ivra::Core::UI
