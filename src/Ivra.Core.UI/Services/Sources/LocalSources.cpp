// The sources on this computer's disks: samples, documents, other folders, and drives.
#include <QFileInfo>
#include <QStandardPaths>

#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core.UI/Storage/Universes/LocalUniverseSourceStore.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Core::UI {
namespace {

using Folder = std::shared_ptr<IIvraFolder>;

/// "/data/Shows" is "Shows" in "/data", and so is "/data/Shows/Kovalis".
UniverseSourceNames namesOf(const FilePath& location) {
  const bool isProductFolder = location.Name() == StorageNames::ProductFolder && !location.Parent().Name().isEmpty();
  const FilePath named = isProductFolder ? location.Parent() : location;
  return {.Name = named.Name().isEmpty() ? named.ToString() : named.Name(),
          .Description = (named.Parent().IsEmpty() ? named : named.Parent()).ToString(),
          .RelativeId = location.ToString()};
}

/// One that does not answer may do so soon.
Task<Folder> openFolderAsync(FilePath path) {
  const auto look = AskDisk(path, [path] { return Disk::Stat(path).value_or(Disk::Entry()).IsFolder; });
  const bool isSilent = Framework::Is<TimeoutException>(co_await FailureOf(look));
  if (!path.IsAbsolute() || (!isSilent && !look.Result()))
    throw Exception(Res::Format("UniverseService.NoSuchFolder", path.ToString()));
  co_return FolderAt(path);
}

}  // namespace

UniverseService::Source UniverseService::addLocalSource(Folder root, Folder location, UniverseOrigin origin,
                                                        UniverseSourceNames names) {
  logger.Info(Format("Add source {0} ({1}) {2} {3}", names.Name, NameOf(origin),
                     location ? location->Path().ToString() : QString(), names.RelativeId));
  const auto source = MakeShared<LocalUniverseSource>(root, location, origin, names, _storageSettings);
  _sources.Add(source);
  return source;
}

void UniverseService::addSamplesAndDocuments() {
  addLocalSource(FolderAt(ApplicationData::LocalFolder()), nullptr, UniverseOrigin::Samples,
                 {.Name = Res::Get("Storage.UniverseSource.Samples"), .Description = "(Internal)"});

  // A folder that is not there yet is made by the first save. One on a share may not answer, and is not asked.
  const FilePath documents(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
  if (const QFileInfo facts(documents.ToString());
      Disk::DriveOf(documents) == Disk::OwnDrive() && facts.exists() && !facts.isReadable())
    return logger.Warn("Documents library access is unauthorized, skip it.");
  addLocalSource(FolderAt(documents), nullptr, UniverseOrigin::Local,
                 {.Name = documents.Name(), .Description = Res::Get("Storage.UniverseSource.ThisComputer")});
}

Task<> UniverseService::LookAtDisksAsync(std::shared_ptr<IUniverseInfo> universe) {
  std::vector<Task<>> looks;
  for (const Source& source : _sources)
    if (const auto local = std::dynamic_pointer_cast<LocalUniverseSource>(source))
      looks.push_back(local->LookAtDiskAsync(universe));
  return WhenAll(std::move(looks));
}

// Other folders.

Task<UniverseService::Source> UniverseService::addCustomSourceAsync(Folder location) {
  const FilePath path = location->Path();
  for (const Source& source : _sources.Snapshot()) {
    if (!std::dynamic_pointer_cast<LocalUniverseSource>(source)) continue;
    const Folder listed = co_await source->GetFolderAsync();
    if (listed && listed->Path() == path) co_return source;
  }
  co_return addLocalSource(path.Parent().IsEmpty() ? nullptr : FolderAt(path.Parent()), location,
                           UniverseOrigin::CustomUserLocalLocation, namesOf(path));
}

Task<UniverseService::Source> UniverseService::AddCustomLocalSourceAsync(FilePath folder) {
  const auto self = shared_from_this();
  const Folder location = co_await openFolderAsync(folder);
  co_await EnsureSourcesLoadedAsync();
  const Source source = co_await addCustomSourceAsync(location);
  if (source->Origin() == UniverseOrigin::CustomUserLocalLocation) LocalUniverseSourceStore::Discovery().Add(*location);
  co_return source;
}

Task<UniverseService::Source> UniverseService::AutoLocalSourceAsync(FilePath folder, QString requestedPath) {
  const auto self = shared_from_this();
  logger.Info("Self-gain-permission-token trick activated for original path " + requestedPath);
  const Folder location = co_await openFolderAsync(folder);
  co_await EnsureSourcesLoadedAsync();
  LocalUniverseSourceStore::SettingsCache().Add(*location, requestedPath);
  co_return co_await addCustomSourceAsync(location);
}

/// Once, as soon as a layer of the settings names any.
Task<> UniverseService::registerAppSettingsSourcesAsync() {
  const auto self = shared_from_this();
  const std::optional<QStringList> paths = _settings->Get(Settings::Sources::Local);
  if (!paths) {
    _awaitingSettingsSources = _settings->ParameterChanged.Subscribe([this](const QString&) {
      if (_settings->Get(Settings::Sources::Local)) Safe::Forget(registerAppSettingsSourcesAsync());
    });
    co_return;
  }
  _awaitingSettingsSources.Reset();

  const auto remembered = LocalUniverseSourceStore::SettingsCache();
  for (const QString& path : *paths) {
    const Folder known = remembered.TryGet(path);
    if (known) logger.Debug("Known settings source with access token: " + path);
    if (known || FilePath(path).IsAbsolute())
      co_await addCustomSourceAsync(known ? known : FolderAt(FilePath(path)));
    else
      logger.Error("The settings name a source that is no whole path: " + path);
  }

  for (const QString& path : remembered.GetAllPaths())
    if (!paths->contains(path, Qt::CaseInsensitive)) remembered.Remove(path);
}

// Drives.

void UniverseService::onDriveAdded(const QString& id, const Folder& root) {
  try {
    if (first([&](const IUniverseSource& source) { return source.RelativeId() == id; })) return;
    logger.Info("New removable device detected [" + id + "]: " + root->Name());
    addLocalSource(
        root, nullptr, UniverseOrigin::RemovableDevice,
        {.Name = root->Name(), .Description = Res::Get("Storage.UniverseSource.RemovableDevice"), .RelativeId = id});
  } catch (const Exception&) {
    logger.Error("Failed to read usb key (id=" + id + ")", std::current_exception());
  }
}

void UniverseService::onDriveRemoved(const QString& id) {
  const auto drive = std::dynamic_pointer_cast<LocalUniverseSource>(
      first([&](const IUniverseSource& source) { return source.RelativeId() == id; }));
  if (!drive) return;
  logger.Info("Device removed [" + id + "]: " + drive->Name());
  drive->SetAvailability(SourceAvailability::Unplugged);
  _sources.Remove(drive);
}

// The sample universes.

Task<bool> UniverseService::CheckSampleUniversesPresenceAsync() {
  const auto self = shared_from_this();
  co_await EnsureSourcesLoadedAsync();
  if (const Source samples = firstOf(UniverseOrigin::Samples))
    if (!(co_await samples->GetUniversesAsync()).empty()) co_return true;

  const Source documents = firstOf(UniverseOrigin::Local);
  if (!documents) co_return false;
  for (const auto& universe : co_await documents->GetUniversesAsync())
    if (const auto metadata = co_await universe->GetMetaDataAsync())
      if (!metadata->GetValue<QString>("demo.version").isEmpty()) co_return true;
  co_return false;
}

Task<> UniverseService::ExtractSampleUniversesAsync(StoreProgressInfo progress) {
  const auto self = shared_from_this();
  logger.Info("Extracting sample universes");
  co_await EnsureSourcesLoadedAsync();
  const auto storage = Resolve<AppStorageService>();
  const Folder samples =
      co_await storage->GetPackageDemoContentsRootFolderAsync(Res::GetCurrentCulture().name().section('_', 0, 0));
  if (!samples) throw Exception(Res::Get("UniverseService.NoSamples"));
  const Source documents = firstOf(UniverseOrigin::Local);
  if (!documents) throw Exception("No valid destination to install the samples");
  co_await storage->ExtractSampleUniversesAsync(samples, documents, progress);
}

}  // namespace Ivra::Core::UI
