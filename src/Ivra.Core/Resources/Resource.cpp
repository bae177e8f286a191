#include "Ivra.Core/Resources/Resource.h"

#include "Ivra.Core/Metadata/EncodingHelper.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Core/Metadata/MetadataInfo.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/Storage/Tools.h"

namespace Ivra::Core {
namespace {

void collect(const Resource& resource, Resource::List& all) {
  for (const auto& child : resource.Children) {
    all.push_back(child);
    collect(*child, all);
  }
}

}  // namespace

Resource::Resource(ResourceType type, std::shared_ptr<IIvraStoreItem> storeItem,
                   std::optional<ResourceIdentifier> identifier)
    : Type(type),
      StoreType(storeItem->IsOfType(StorageItemTypes::File) ? ResourceStoreType::File : ResourceStoreType::Directory),
      StoreItem(std::move(storeItem)),
      Identifier(std::move(identifier)) {
  const FilePath path = StoreItem->Path();
  StoreName = path.Stem();
  StoreExtension = path.Extension();
  std::optional<QString> extension;
  if (Identifier) {
    extension = Identifier->NameExtension();
  } else if (StoreType == ResourceStoreType::Directory) {
    // What follows the dot of "St. Moritz" belongs to its name.
    extension = "";
    StoreName += std::exchange(StoreExtension, {});
  }
  FriendlyName = Tools::GetFriendlyName(StoreItem->Name(), path, extension);
  if (StoreType == ResourceStoreType::File) return;
  if (IsNamed(ToolboxFolderName)) Type = ResourceType::ToolboxContainer;
  if (IsNamed(ProjectsFolderName)) Type = ResourceType::ProjectsContainer;
}

std::shared_ptr<Resource> Resource::CreateMetadataResource(std::shared_ptr<IIvraStoreItem> storeItem,
                                                           std::optional<ResourceIdentifier> identifier,
                                                           const Core::MetadataInfo* info, Core::MetadataType type) {
  auto resource = std::make_shared<Resource>(ResourceType::Metadata, std::move(storeItem), std::move(identifier));
  resource->MetadataInfo = info;
  resource->MetadataType = type;
  return resource;
}

bool Resource::IsArchived() const { return dynamic_cast<const IIvraZipEntryItem*>(StoreItem.get()); }

void Resource::EnsureReadable() const {
  if (const auto* archived = dynamic_cast<const IIvraZipEntryItem*>(StoreItem.get())) archived->EnsureReadable();
}

Resource::List Resource::AllChildren() const {
  List all;
  collect(*this, all);
  return all;
}

QString Resource::FileProviderPreferedCacheFormat() const { return File() ? File()->PreferedFormat() : QString(); }

void Resource::SetFileProviderPreferedCacheFormat(const QString& format) const {
  if (File()) File()->SetPreferedFormat(format);
}

Task<std::vector<std::pair<QString, QString>>> Resource::ReadTextMetadataAsync() const {
  return EncodingHelper::GetKeyValuePairsAsync(File());
}

Task<QStringList> Resource::ReadLinesAsync() const {
  return File() ? EncodingHelper::GetStringsAsync(File()) : TaskFromResult(QStringList());
}

void AddFileResource(MetadataContainer& container, const std::shared_ptr<Resource>& sideFile) {
  const bool describesChild = sideFile->MetadataType == MetadataType::InsideFile && sideFile->Identifier;
  QString childName = describesChild ? sideFile->StoreItem->Name() : QString();
  if (describesChild) childName.chop(sideFile->Identifier->MetadataExtension().size());
  container.AddFileResource({
      .Resource = sideFile,
      .MetadataName = sideFile->MetadataInfo ? sideFile->MetadataInfo->Name : QString(),
      .StoreName = sideFile->StoreName,
      .ChildName = childName,
  });
}

}  // namespace Ivra::Core
