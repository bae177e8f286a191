#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"

#include <unistd.h>
#include <QFile>

#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/SettingsFile.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core.UI/Storage/UniverseSourceMetadataReader.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseInfo.h"
#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Core/Metadata/DataContainerExtensions.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/Storage/Tools.h"

namespace Ivra::Core::UI {
namespace {

using ProjectFolders::Folder, ProjectFolders::LocalProjectsPath;

bool isValidUniverseFolder(const QString& name) {
  // The source may be a whole drive, or the folder in which all programs keep their settings.
  if (Tools::IsLitter(name) || name.startsWith(u'.')) return false;
  return !name.startsWith(u'_') || name.compare(StorageNames::EmptyUniverseFolder, Qt::CaseInsensitive) == 0;
}

/// A name may come out of a link.
bool isOneName(const QString& name) {
  return name.count(u'.') < name.size() && !name.contains(u'/') && !name.contains(u'\\');
}

/// For the pool. The folder need not exist, nor those above it, if they can be made.
bool takesFiles(FilePath folder, bool mayBeMade) {
  while (mayBeMade && !folder.IsEmpty() && !Disk::Exists(folder)) folder = folder.Parent();
  return access(QFile::encodeName(folder.ToString()).constData(), W_OK) == 0;
}

UniverseSourceNames onThisComputer(UniverseSourceNames names) {
  if (names.Category.isEmpty()) names.Category = Res::Get("Storage.UniverseSource.ThisComputer");
  return names;
}

Task<Theme> themeOfAsync(std::shared_ptr<const MetadataContainer> metadata) {
  if (const auto text = metadata->GetValue<QString>("themeColor"); !text.isEmpty()) {
    const std::optional<QColor> color = ColorHelper::Parse(text);
    co_return color ? Theme(*color, /*keepLightness=*/true) : Theme::Default();
  }
  const auto& files = metadata->GetFileResources();
  const auto background =
      std::ranges::find_if(files, [](const FileResource& each) { return each.MetadataName.contains(u"background"); });
  if (background == files.end() || !background->Resource->File()) co_return Theme::Default();
  const QColor average = co_await ImageService::GetAverageColorAsync(background->Resource->File());
  co_return average.alpha() > 0 ? Theme(average, /*keepLightness=*/false) : Theme::Default();
}

Task<std::optional<QByteArray>> readAsync(Folder folder, QString name) {
  const auto file = co_await folder->TryGetFileAsync(name);
  co_return file ? std::optional(co_await file->ReadBytesAsync()) : std::nullopt;
}

bool mayBeOnADrive(UniverseOrigin origin) {
  return origin != UniverseOrigin::Local && origin != UniverseOrigin::Samples;
}

/// For the pool. A drive that is unmounted may leave an empty folder.
bool mayBeAway(const FilePath& folder) { return !Disk::Exists(folder) || Disk::List(folder).empty(); }

}  // namespace

UniverseSourceBase::UniverseSourceBase(UniverseOrigin origin, UniverseSourceNames names, ReadStorageSettings settings)
    : _origin(origin),
      _names(std::move(names)),
      _settings(std::move(settings)),
      _loggerName(Format("UniverseSource[{0}]", NameOf(origin)).toStdString()) {}

QString UniverseSourceBase::UId() const {
  return QString::fromLatin1(QUrl::toPercentEncoding(ProviderId()) + '/' + QUrl::toPercentEncoding(RelativeId()));
}

QString UniverseSourceBase::ToString() const { return IvraUri::UIString(UId()); }

bool UniverseSourceBase::ReadOnly() const {
  using enum UniverseOrigin;
  if (_origin == Local || _origin == CustomUserLocalLocation) return _settings().IsSharedMode;
  return _origin == None || _origin == Samples;
}

Task<Folder> UniverseSourceBase::GetOrCreateFolderAsync() {
  const auto self = shared_from_this();
  const Folder folder = co_await GetFolderAsync(), root = co_await GetRootFolderAsync();
  if (folder && co_await IsThereAsync(folder)) co_return folder;
  if (!folder && !root) throw InvalidOperationException("The source \"" + Name() + "\" has no folder.");

  // The place of a drive that is unmounted is an empty folder: nothing must be written there.
  if (!root || (mayBeOnADrive(_origin) && (folder || !co_await IsThereAsync(root))))
    throw FileNotFoundException(Res::Format("Storage.PlaceIsGone", Name()));
  co_return co_await root->GetOrCreateFolderAsync(StorageNames::ProductFolder);
}

Task<std::vector<std::shared_ptr<IUniverseInfo>>> UniverseSourceBase::GetUniversesAsync() {
  const auto self = shared_from_this();
  std::vector<std::shared_ptr<IUniverseInfo>> universes;
  if (const Folder folder = co_await GetFolderAsync())
    for (const Folder& each : co_await folder->GetFoldersAsync())
      if (isValidUniverseFolder(each->Name()))
        universes.push_back(std::make_shared<UniverseInfo>(self, each, _settings));

  // Projects of no universe may be kept on this computer because the source takes nothing; or theirs is lost.
  const auto empty = EmptyUniverse();
  const auto isEmpty = [](const auto& universe) { return universe->IsEmpty(); };
  if (std::ranges::any_of(universes, isEmpty)) co_return universes;
  const auto hasLocal = [path = LocalProjectsPath(*empty)] {
    return Disk::Exists(ProjectFolders::LocalProjectsRoot() / path);
  };
  if (co_await RunInBackground(hasLocal) || !(co_await ProjectFolders::LostProjectsPathsAsync(self)).isEmpty())
    universes.push_back(empty);
  co_return universes;
}

Task<std::shared_ptr<IUniverseInfo>> UniverseSourceBase::GetUniverseAsync(QString name) {
  const auto self = shared_from_this();
  const Folder folder = co_await GetFolderAsync();
  if (!folder || !isOneName(name) || !co_await IsThereAsync(folder)) co_return nullptr;
  const Folder found = co_await folder->TryGetFolderAsync(name);
  co_return found ? std::make_shared<UniverseInfo>(self, found, _settings) : nullptr;
}

Task<std::shared_ptr<IUniverseInfo>> UniverseSourceBase::CreateUniverseAsync(QString name) {
  const auto self = shared_from_this();
  if (!isOneName(name)) throw ArgumentException("\"" + name + "\" is no name for a universe.");
  const Folder folder = co_await GetOrCreateFolderAsync();
  co_return std::make_shared<UniverseInfo>(self, co_await folder->GetOrCreateFolderAsync(name), _settings);
}

std::shared_ptr<IUniverseInfo> UniverseSourceBase::EmptyUniverse() {
  return std::make_shared<UniverseInfo>(shared_from_this(), nullptr, _settings);
}

Task<std::shared_ptr<IUniverseInfo>> UniverseSourceBase::GetOrCreateEmptyUniverseAsync() {
  return CreateUniverseAsync(StorageNames::EmptyUniverseFolder);
}

Task<std::shared_ptr<const MetadataContainer>> UniverseSourceBase::ReadMetadataAsync() {
  const auto self = shared_from_this();
  const Folder folder = co_await GetFolderAsync();
  if (!folder || !co_await IsThereAsync(folder)) co_return nullptr;  // Its projects on this computer open all the same.
  const auto metadata = co_await UniverseSourceMetadataReader::ReadSourceMetadataAsync(folder);
  _theme = metadata ? co_await themeOfAsync(metadata) : Theme::Default();
  co_return metadata;
}

Task<std::shared_ptr<MetadataContainer>> UniverseSourceBase::ReadSettingsAsync() {
  const auto self = shared_from_this();
  const auto settings = std::make_shared<MetadataContainer>();
  const Folder folder = co_await GetFolderAsync();
  if (!folder) co_return settings;
  const std::optional<FilePath> drive = mayBeOnADrive(_origin) ? folder->DiskPath() : std::nullopt;
  const bool isSilent = drive && co_await FailureOf(AskDisk(*drive, [drive] { return Disk::Exists(*drive); }));
  const auto reading = isSilent ? TaskFromResult(std::optional<QByteArray>()) : readAsync(folder, "_settings.json");
  const std::exception_ptr failure = co_await FailureOf(reading);
  if (IsCancellation(failure)) std::rethrow_exception(failure);
  const QString path = (folder->Path() / "_settings.json").ToString();
  const auto text = failure ? std::nullopt : reading.Result();
  const FilePath place = drive && !isSilent ? *drive : FilePath();
  const SettingsFile file = co_await ReadDisk(place, [path, drive, isSilent, failure, text] {
    if (isSilent || (drive && !failure && !text && mayBeAway(*drive))) return SettingsFile{LastReadSettings(path), {}};
    return ReadSettingsFile(path, [&] {
      if (failure) std::rethrow_exception(failure);
      return text;
    });
  });
  settings->SetJsonObject(file.Values);
  const bool isOutOfReach = failure && !folder->DiskPath();  // A cloud tells of that itself.
  _damagedSettings = isOutOfReach ? std::nullopt : file.Damage;
  co_return settings;
}

LocalUniverseSource::LocalUniverseSource(Folder rootFolder, Folder folder, UniverseOrigin origin,
                                         UniverseSourceNames names, ReadStorageSettings settings)
    : UniverseSourceBase(origin, onThisComputer(std::move(names)), std::move(settings)),
      _rootFolder(std::move(rootFolder)),
      _folder(std::move(folder)) {}

Task<Folder> LocalUniverseSource::GetFolderAsync() {
  const auto self = shared_from_this();
  if (!_folder && _rootFolder && co_await IsThereAsync(_rootFolder))  // Or a silent one would hold up all saves.
    _folder = co_await _rootFolder->TryGetFolderAsync(StorageNames::ProductFolder);
  co_return _folder;
}

Task<> LocalUniverseSource::LookAtDiskAsync(std::shared_ptr<IUniverseInfo> universe) {
  const auto self = shared_from_this();
  const Folder own = universe && universe->Source()->UId() == UId() ? universe->StorageFolder() : nullptr;
  const Folder folder = own ? own : co_await GetFolderAsync();
  const Folder place = folder ? folder : _rootFolder;
  const std::optional<FilePath> path = place ? place->DiskPath() : std::nullopt;
  if (!path) co_return;

  const bool mayBeMade = !own && Origin() == UniverseOrigin::Local;
  const auto takesAll = [path, mayBeMade] {
    return takesFiles(*path, mayBeMade) && takesFiles(*path / StorageNames::ProjectsFolder, /*mayBeMade=*/true);
  };
  // The disk may be asleep. A board's own is waited for, or its project would be kept on this computer.
  const Task<bool> look = ResultOr(AskDisk(*path, takesAll), false);
  _isOutOfReach = !co_await (own ? look : ResultOr(WithTimeout(look, 2s, {}), false));
}

const std::shared_ptr<DefaultEmptyUniverseSource>& DefaultEmptyUniverseSource::Instance() {
  static const auto instance = std::make_shared<DefaultEmptyUniverseSource>();
  return instance;
}

}  // namespace Ivra::Core::UI
