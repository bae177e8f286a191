#include "Ivra.UI/Services/Pickers/FileBrowser.h"

#include <QCollator>
#include <QStandardPaths>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/Storage/Tools.h"
#include "Ivra.Framework/Storage/WriteDisk.h"

namespace Ivra::UI {
namespace {

using Disk::Entry;

/// Folders first. Hidden ones stay hidden.
std::vector<Entry> contentOf(const FilePath& folder, const FileQuestion& question) {
  std::vector<Entry> entries = Disk::List(folder);
  std::erase_if(entries, [&](const Entry& entry) {
    if (entry.Path.Name().startsWith('.')) return true;
    if (entry.IsFolder) return false;
    if (question.Wanted == FileQuestion::Folder) return true;
    return !question.Extensions.isEmpty() && !question.Extensions.contains(entry.Path.Extension(), Qt::CaseInsensitive);
  });
  QCollator names(Framework::CurrentCulture());
  names.setCaseSensitivity(Qt::CaseInsensitive);
  names.setNumericMode(true);
  // Without its ending, as " (2)." would come before ".".
  const auto nameOf = [](const Entry& entry) { return entry.IsFolder ? entry.Path.Name() : entry.Path.Stem(); };
  Framework::SafeSort(entries, [&](const Entry& a, const Entry& b) {
    return a.IsFolder == b.IsFolder ? names.compare(nameOf(a), nameOf(b)) : b.IsFolder - a.IsFolder;
  });
  return entries;
}

struct Place {
  FilePath Folder;
  QString Name;
  QString Icon;
};

/// The user's own folders, and the drives that are mounted. Those are not asked, as one may never answer.
std::vector<Place> findPlaces(bool onlyDrives) {
  std::vector<Place> places;
  const auto add = [&](QStandardPaths::StandardLocation location, const char* name, const char* icon) {
    const FilePath folder(QStandardPaths::writableLocation(location));
    const bool isKnown = std::ranges::find(places, folder, &Place::Folder) != places.end();
    const bool isElsewhere = Disk::DriveOf(folder) != Disk::OwnDrive();
    if (!isKnown && (isElsewhere || Disk::Exists(folder))) places.push_back({folder, Res::Get(name), icon});
  };
  if (!onlyDrives) {
    add(QStandardPaths::HomeLocation, "Picker.Home", "home");
    add(QStandardPaths::DesktopLocation, "Picker.Desktop", "desktop_windows");
    add(QStandardPaths::DocumentsLocation, "Picker.Documents", "description");
    add(QStandardPaths::DownloadLocation, "Picker.Downloads", "file_download");
    add(QStandardPaths::PicturesLocation, "Picker.Pictures", "image");
    add(QStandardPaths::MoviesLocation, "Picker.Videos", "videocam");
  }
  for (const FilePath& drive : Disk::MountPoints())
    for (const char* const folder : {"/media", "/run/media", "/mnt"})
      if (drive.IsInside(FilePath(folder))) places.push_back({drive, drive.Name(), "usb"});
  return places;
}

}  // namespace

Task<std::vector<FilePath>> FileBrowser::AskAsync(FileQuestion question) {
  const auto browser = MakeShared<FileBrowser>(std::move(question));
  Safe::Forget("Places", browser->findPlacesAsync());
  if (!browser->_question.OnlyDrives) Safe::Forget("Open", browser->openAsync(browser->_question.Start));
  constexpr auto view = "qrc:/Ivra/UI/Services/Pickers/FileBrowserView.qml";
  co_await Resolve<IDialogService>()->ShowAsync(view, browser);
  co_return browser->Answer();
}

Task<bool> FileBrowser::MayReplaceAsync(FilePath file) {
  const Question replace{.Title = Res::Format("Picker.Replace.Title", file.Name()),
                         .Text = Res::Get("Picker.Replace.Text"),
                         .Primary = Res::Get("Picker.Replace"),
                         .IsDestructive = true};
  co_return co_await Resolve<IDialogService>()->AskAsync(replace) == DialogResult::Primary;
}

FileBrowser::FileBrowser(FileQuestion question) : _question(std::move(question)) {
  SetName(_question.Name);
  _following = RegisterPropertyChanged(&FileBrowser::nameChanged, [this] { update(); });
}

Task<> FileBrowser::findPlacesAsync() {
  const auto self = SharedFrom(this);
  const auto look = std::bind_front(findPlaces, _question.OnlyDrives);
  std::vector<Place> places = co_await RunInBackground(look);
  for (; places.empty() && !ClosedAsync().IsDone(); places = co_await RunInBackground(look)) {
    SetNotice(Res::Get("ProjectPage.SaveDialog.InsertUSB"));
    co_await Delay(1s);
  }
  QStringList names, icons;
  for (const Place& place : places) {
    _roots.push_back(place.Folder);
    names << place.Name;
    icons << place.Icon;
  }
  SetPlaceIcons(icons);
  SetPlaces(names);
  update();
  if (_question.OnlyDrives) GoToPlace(0);
}

Task<> FileBrowser::openAsync(FilePath folder) {
  const auto self = SharedFrom(this);
  const std::stop_token run = _listing.Restart();
  const Task<std::vector<Entry>> listing =
      ReadDisk(folder, [folder, question = _question] { return contentOf(folder, question); });
  const auto failure = co_await FailureOf(listing);
  if (run.stop_requested()) co_return;

  const FilePath before = std::exchange(_folder, folder);
  _rows.Show(failure ? std::vector<Entry>() : listing.Result());
  SetNotice(failure ? Res::Get("Picker.CannotRead") : _rows.rowCount() == 0 ? Res::Get("Picker.Empty") : QString());
  update();
  for (int row = 0; const Entry* entry = _rows.At(row); ++row)
    if (entry->Path == before) Q_EMIT cameFrom(row);
}

void FileBrowser::update() {
  const auto place = std::ranges::find(_roots, _folder);
  SetCurrentPlace(place == _roots.end() ? -1 : static_cast<int>(place - _roots.begin()));
  const bool isTop = _question.OnlyDrives && CurrentPlace() >= 0;
  SetCanGoUp(!isTop && _folder.Parent() != _folder && !_folder.Parent().IsEmpty());
  SetLocation(CurrentPlace() >= 0 ? Places().value(CurrentPlace()) : _folder.Name().isEmpty() ? "/" : _folder.Name());

  const qsizetype chosen = std::ssize(_rows.Chosen());
  switch (_question.Wanted) {
    case FileQuestion::OneFile:
    case FileQuestion::SeveralFiles:
      SetPrimaryText(chosen > 1 ? Res::Format("Picker.OpenSeveral", QString::number(chosen)) : Res::Get("Picker.Open"));
      SetCanChoose(chosen > 0);
      break;
    case FileQuestion::Folder:
      SetPrimaryText(Res::Format("Picker.ChooseFolder", Location()));
      SetCanChoose(!_folder.IsEmpty());
      break;
    case FileQuestion::NewFile:
      SetPrimaryText(Res::Get("Picker.Save"));
      SetCanChoose(!Name().trimmed().isEmpty() && !_folder.IsEmpty());
  }
}

void FileBrowser::Press(int row) {
  const Entry* const entry = _rows.At(row);
  if (!entry) return;
  if (entry->IsFolder) return Safe::Forget("Open", openAsync(entry->Path));
  if (AsksForName()) {
    SetName(entry->Path.Name());
    return;
  }
  _rows.Toggle(row, _question.Wanted == FileQuestion::SeveralFiles);
  update();
}

void FileBrowser::GoUp() { Safe::Forget("Open", openAsync(_folder.Parent())); }

void FileBrowser::GoToPlace(int index) {
  if (index >= 0 && index < std::ssize(_roots)) Safe::Forget("Open", openAsync(_roots[index]));
}

RelayCommand* FileBrowser::CreateFolderCommand() {
  return GetCheckCommand("Picker.NewFolder", [this] { return createFolderAsync(); });
}

Task<> FileBrowser::createFolderAsync() {
  const auto self = SharedFrom(this);
  const std::optional<QString> name = co_await Resolve<IDialogService>()->AskTextAsync(
      {.Title = Res::Get("Picker.NewFolder"), .Label = Res::Get("Picker.Name"), .Primary = Res::Get("Picker.Create")});
  const QString safe = Tools::GetSafeFolderName(name.value_or("").trimmed());
  if (safe.isEmpty()) co_return;
  const FilePath folder = _folder.Child(safe);
  co_await WriteDisk({folder}, [folder] { Disk::CreateFolder(folder); });
  co_await openAsync(folder);
}

RelayCommand* FileBrowser::ChooseCommand() {
  return GetCheckCommand("Picker.Choose", [this] { return chooseAsync(); },
                         {.CanExecute = [this] { return CanChoose(); }});
}

Task<> FileBrowser::chooseAsync() {
  const auto self = SharedFrom(this);
  if (AsksForName()) co_return co_await saveAsync();
  answer(_question.Wanted == FileQuestion::Folder ? std::vector{_folder} : _rows.Chosen());
}

Task<> FileBrowser::saveAsync() {
  const auto self = SharedFrom(this);
  const QString extension = ExtensionOf(_question.Name), typed = Tools::GetSafeFilename(Name().trimmed());
  const FilePath file = _folder.Child(typed.endsWith(extension, Qt::CaseInsensitive) ? typed : typed + extension);
  const bool isTaken = co_await ReadDisk(file, [file] { return Disk::Exists(file); });
  if (!isTaken || co_await MayReplaceAsync(file)) answer({file});
}

void FileBrowser::answer(std::vector<FilePath> paths) {
  _answer = std::move(paths);
  ChoosePrimary();
}

}  // namespace Ivra::UI
