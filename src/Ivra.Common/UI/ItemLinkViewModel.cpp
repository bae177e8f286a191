#include "Ivra.Common/UI/ItemLinkViewModel.h"

#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::Common {

Task<> ItemLinkViewModel::ShowAsync(std::shared_ptr<Item> item) {
  const std::stop_token run = _showing.Restart();  // Our end stops it too.
  Present(*item);
  co_await item->EnsurePreviewLoadedAsync();
  if (!run.stop_requested()) Present(*item);
}

void ItemLinkViewModel::Present(const Item& item) {
  SetName(item.Name());
  SetSubname(item.Subname());
  SetExtensionIcon(item.ExtensionIcon());
  const bool isFolder = item.TypeId() == QLatin1String(Sdk::CoreItemExtensionInfos::Folder);
  SetHasExtensionIcon(isFolder || !item.Metadata().GetValue("hideLinkTypeIcon", false));
  SetTheme(item.Theme());
  SetIcon(GetImageSource(item.Icon()));
  SetPreview(GetImageSource(item.Preview()));
  SetHasIcon(!Icon().IsEmpty());
  SetHasPreview(!HasIcon() && !Preview().IsEmpty());
}

}  // namespace Ivra::Common
