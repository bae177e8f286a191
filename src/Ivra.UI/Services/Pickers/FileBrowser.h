#pragma once
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"
#include "Ivra.UI/Services/Pickers/FileRows.h"

namespace Ivra::UI {

/// What is asked for.
struct FileQuestion {
  enum Kind { OneFile, SeveralFiles, Folder, NewFile };
  Kind Wanted = OneFile;
  QString Title;  ///< Stands above the choice, in the user's language.
  FilePath Start;
  QStringList Extensions;  ///< With their dots. Without any, all files are offered.
  QString Name;            ///< Of the new file.
  /// On a shared computer nobody's work stays behind. It begins on the first drive that can be taken along.
  bool OnlyDrives = false;
};

/// Chooses files with a finger, where the desktop has no dialog for that.
class FileBrowser final : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever asks makes it.")
  Q_PROPERTY(Ivra::UI::FileRows* rows READ Rows CONSTANT)
  Q_PROPERTY(bool asksForName READ AsksForName CONSTANT)
  Q_PROPERTY(bool canCreateFolder READ CanCreateFolder CONSTANT)
  Q_PROPERTY(QString title READ Title CONSTANT)
  IVRA_READONLY_PROPERTY(QString, PrimaryText, primaryText)
  /// The open folder, and whether one lies above it.
  IVRA_READONLY_PROPERTY(QString, Location, location)
  IVRA_READONLY_PROPERTY(bool, CanGoUp, canGoUp, false)
  /// The user's own folders, unless `OnlyDrives`, and mounted drives. The icons go with the names.
  IVRA_READONLY_PROPERTY(QStringList, Places, places)
  IVRA_READONLY_PROPERTY(QStringList, PlaceIcons, placeIcons)
  IVRA_READONLY_PROPERTY(int, CurrentPlace, currentPlace, -1)
  /// In place of an empty list.
  IVRA_READONLY_PROPERTY(QString, Notice, notice)
  IVRA_READONLY_PROPERTY(bool, CanChoose, canChoose, false)
  IVRA_PROPERTY(QString, Name, name)
  IVRA_COMMAND(CreateFolderCommand, createFolderCommand)
  IVRA_COMMAND(ChooseCommand, chooseCommand)

 public:
  /// Empty when the user has left it. A new file's name has an extension, and may be that of a file to replace.
  static Task<std::vector<FilePath>> AskAsync(FileQuestion question);

  /// Whether the user gives up what is there.
  static Task<bool> MayReplaceAsync(FilePath file);

  explicit FileBrowser(FileQuestion question);

  FileRows* Rows() { return &_rows; }
  bool AsksForName() const { return _question.Wanted == FileQuestion::NewFile; }
  /// Who looks for a file needs no new place.
  bool CanCreateFolder() const { return AsksForName() || _question.Wanted == FileQuestion::Folder; }
  const QString& Title() const { return _question.Title; }
  const std::vector<FilePath>& Answer() const { return _answer; }

  /// Enters a folder, chooses a file, or takes the name of one that may be replaced.
  Q_INVOKABLE void Press(int row);
  Q_INVOKABLE void GoUp();
  Q_INVOKABLE void GoToPlace(int index);

 Q_SIGNALS:
  /// The row of the folder that was open before, so that whoever looks into one after the other goes on there.
  void cameFrom(int row);

 private:
  Task<> openAsync(FilePath folder);
  Task<> findPlacesAsync();
  Task<> createFolderAsync();
  Task<> chooseAsync();
  Task<> saveAsync();
  void answer(std::vector<FilePath> paths);
  void update();

  const FileQuestion _question;
  FilePath _folder;
  FileRows _rows;
  std::vector<FilePath> _roots;  // Of the places.
  std::vector<FilePath> _answer;
  LatestRun _listing;
  Subscription _following;
};

}  // namespace Ivra::UI
