#include "Ivra.Core.UI/Storage/Universes/UniverseInfo.h"

#include "Ivra.Core.UI/Storage/DemoStore.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectListing.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Core/Images/Thumbnails.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Core/Sources/ReadSideFiles.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"UniverseInfo"};

Task<std::shared_ptr<IIvraFile>> sideFileAsync(const std::shared_ptr<IIvraFolder>& folder, const QString& name) {
  return folder->TryGetFileAsync(DefaultMetadata::MetadataPrefixChar + name);
}

}  // namespace

std::shared_ptr<IUniverseInfo> UniverseInfo::DefaultEmptyUniverse() {
  return DefaultEmptyUniverseSource::Instance()->EmptyUniverse();
}

UniverseInfo::UniverseInfo(std::shared_ptr<IUniverseSource> source, std::shared_ptr<IIvraFolder> folder,
                           ReadStorageSettings settings)
    : _source(std::move(source)),
      _folder(std::move(folder)),
      _settings(std::move(settings)),
      _name(_folder ? _folder->Name() : StorageNames::EmptyUniverseFolder) {}

QString UniverseInfo::FriendlyName() const {
  if (IsEmpty()) return Res::Get("Storage.UniverseInfo.NoUniverse");
  const bool isPacked = _folder->IsOfType(StorageItemTypes::File);  // Only then its name has an extension.
  return GetFriendlyNameWithoutGroups(*_folder, isPacked ? std::nullopt : std::optional(QString("")));
}

QStringList UniverseInfo::Groups() const { return _folder ? GetGroupsAndName(*_folder).Groups : QStringList(); }

QString UniverseInfo::UId() const { return IvraUri::MakeUId(_source->UId(), _name); }

bool UniverseInfo::IsDemo() const {
  if (_source->Origin() != UniverseOrigin::Local || !_name.startsWith(u"Demo", Qt::CaseInsensitive)) return false;
  return DemoStore().DemoFolderRelativeIds().contains(_folder->Path().ToString());
}

bool UniverseInfo::IsEmpty() const { return _name == StorageNames::EmptyUniverseFolder; }

QVariant UniverseInfo::FindValue(const QString& name, QMetaType) const {
  if (name.compare(u"name", Qt::CaseInsensitive) == 0) return _name;
  if (name.compare(u"source", Qt::CaseInsensitive) == 0) return _source->Name();
  return {};
}

std::shared_ptr<IIvraFolder> UniverseInfo::requireFolder() const {
  if (!_folder) throw InvalidOperationException("The universe has no folder.");
  return _folder;
}

Task<std::vector<std::shared_ptr<IProjectFileInfo>>> UniverseInfo::GetProjectFilesAsync() {
  return GetProjectFilesInfoAsync(shared_from_this(), _settings().AnySource);
}

Task<std::shared_ptr<IProjectFileInfo>> UniverseInfo::GetProjectFileAsync(QString relativeId) {
  return FindProjectFileInfoAsync(shared_from_this(), std::move(relativeId), _settings().MaxProjectNameLength);
}

Task<Thumbnails> UniverseInfo::GetThumbnailsAsync() {
  return _folder ? Thumbnails::CreateAsync(_folder) : TaskFromResult(Thumbnails());
}

Task<std::shared_ptr<MetadataContainer>> UniverseInfo::GetMetaDataAsync() {
  const auto folder = requireFolder();
  const auto json = co_await sideFileAsync(folder, DefaultMetadata::MetadataJsonFileName);
  const auto text = co_await sideFileAsync(folder, DefaultMetadata::MetadataTextFileName);
  co_return co_await ReadSideFilesAsync({json, text});
}

Task<std::shared_ptr<MetadataContainer>> UniverseInfo::GetDataAsync() {
  const auto folder = requireFolder();
  auto data = co_await sideFileAsync(folder, DefaultMetadata::DataJsonFileName);
  if (!data) data = co_await sideFileAsync(folder, DefaultMetadata::DataCsvFileName);
  co_return co_await ReadSideFilesAsync({data});
}

Task<std::shared_ptr<IUniverseInfo>> UniverseInfo::CopyToAsync(std::shared_ptr<IUniverseSource> destination,
                                                               std::shared_ptr<IIOProgressInfo> progress,
                                                               std::stop_token token) {
  const auto self = shared_from_this();
  if (!std::dynamic_pointer_cast<LocalUniverseSource>(destination))
    throw NotSupportedException("Can only copy an universe to a local destination");
  const auto folder = requireFolder();
  logger.Info(Format("Copying {0} to {1}", IvraUri::UIString(UId()), IvraUri::UIString(destination->UId())));

  const auto root = co_await destination->GetOrCreateFolderAsync();
  const auto copying = folder->CopyAsync(root, CreationCollisionOption::FailIfExists, progress, token);
  const std::exception_ptr failure = co_await FailureOf(copying);  // Somebody else may have been quicker.
  if (failure && !Framework::Is<AlreadyExistsException>(failure)) std::rethrow_exception(failure);
  co_return co_await destination->GetUniverseAsync(_name);
}

Task<> UniverseInfo::DeleteAsync() {
  const auto self = shared_from_this();
  const auto folder = requireFolder();
  logger.Info(Format("Delete universe folder {0}", folder->Path().ToString()));
  co_await folder->DeleteAsync();
  _source->Invalidate();
}

}  // namespace Ivra::Core::UI
