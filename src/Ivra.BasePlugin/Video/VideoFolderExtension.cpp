#include "Ivra.BasePlugin/Video/VideoFolderExtension.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::BasePlugin {

void VideoFolderExtension::Setup(Item& item) {
  AudioVideoExtensionBase::Setup(item);
  item.CanExportAsFile = false;
}

Task<> VideoFolderExtension::PrepareAsync(ItemProgressInfo progress) {
  const auto self = SharedFrom(this);
  const Item::List items = playableItems();
  std::vector<Task<>> preparing;
  for (const auto& item : items)
    preparing.push_back(item->EnsurePreparedAsync({.CancellationToken = progress.CancellationToken}));
  co_await WhenAll(std::move(preparing));

  Milliseconds duration{0};
  for (const auto& item : items) {
    if (item->State() == ItemState::Error) throw Exception(item->ErrorDescription());
    duration += item->Extension<Media::IPlayableMedia>()->Duration();
  }
  SetFacts(items.empty() ? QSize(400, 300) : items.front()->Extension<Media::IPlayableMedia>()->MediaSize(), duration);
}

Task<std::shared_ptr<Core::ImageInfo>> VideoFolderExtension::GetPreviewAsync() {
  const Item::List items = playableItems();
  if (items.empty()) co_return nullptr;
  co_return co_await items.front()->GetExtensionPreviewAsync();
}

Media::MediaSources VideoFolderExtension::Sources() {
  Media::MediaSources sources{.IsPlaylist = true};
  for (const auto& item : playableItems()) sources.Entries.push_back(item->Extension<Media::IPlayableMedia>());
  return sources;
}

Item::List VideoFolderExtension::playableItems() const {
  Item::List items;
  for (const auto& item : GetItem().Content())
    if (item->Extension<AudioVideoExtensionBase>() && !item->Extension<VideoFolderExtension>()) items.push_back(item);
  return items;
}

}  // namespace Ivra::BasePlugin
