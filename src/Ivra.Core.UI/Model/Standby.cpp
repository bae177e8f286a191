#include "Ivra.Core.UI/Model/Standby.h"

#include "Ivra.Core.UI/Model/WorkspaceItemInstance.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Core::UI::Standby {

std::vector<std::shared_ptr<Resource>> FindMedia(const MetadataContainer& metadata) {
  if (auto single = metadata.GetFileResource(DefaultMetadata::Standby)) return {single};

  std::vector<std::shared_ptr<Resource>> media;
  for (const FileResource& each : metadata.GetFileResources()) {
    const auto file = each.Resource->File();
    if (file && file->Path().Parent().Name().endsWith(DefaultMetadata::Standby.Name, Qt::CaseInsensitive))
      media.push_back(each.Resource);
  }
  return media;
}

Task<WorkspaceItemInstances> CreateInstancesAsync(std::vector<std::shared_ptr<Resource>> media,
                                                  std::shared_ptr<const ResourceService> resources,
                                                  ItemProgressInfo progress) {
  WorkspaceItemInstances instances;
  for (const auto& resource : media) {
    auto kind = resource->ItemExtensionInfo;
    if (!kind) kind = resources->GetFileExtensionInfo(resource->StoreItem->Name());
    const auto item = MakeShared<Item>();
    item->Setup({.Id = resource->FriendlyName, .ExtensionInfo = kind, .Resource = resource});
    if (!item->Extension<Sdk::IMediaExtension>()) continue;

    co_await item->EnsurePreparedAsync(progress);
    const ItemInstanceSetup setup{.Id = QString("standby_%1").arg(instances.size())};
    instances.push_back(WorkspaceItemInstance::Create(MakeShared<ItemInstance>(item, setup)));
  }
  co_return instances;
}

}  // namespace Ivra::Core::UI::Standby
