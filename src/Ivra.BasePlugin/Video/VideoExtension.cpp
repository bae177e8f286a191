#include "Ivra.BasePlugin/Video/VideoExtension.h"

#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Imaging/MediaProbe.h"
#include "Ivra.Framework/Imaging/PictureCache.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Media/Items/MediaFile.h"

namespace Ivra::BasePlugin {

Task<> VideoExtension::PrepareAsync(ItemProgressInfo) {
  const auto self = SharedFrom(this);
  const IvraVideoProperties video = co_await Media::GetVideoPropertiesAsync(RequireFile());
  SetFacts({video.Width, video.Height}, video.Duration);
}

Task<std::shared_ptr<ImageInfo>> VideoExtension::GetFrameAtPosition(std::optional<Milliseconds> position,
                                                                    std::stop_token token) {
  const Milliseconds at = position.value_or(Duration() > 10s ? Milliseconds(10s) : Duration() / 2);
  const auto stream = co_await Media::OpenForStreamingAsync(RequireFile());
  if (token.stop_requested()) co_return nullptr;

  const std::optional<QImage> frame = co_await ReadInBackground(stream, [at](QIODevice& device) {
    return Framework::ReadMediaStill(device, Framework::PictureCache::LongestSide, at);
  });
  if (token.stop_requested()) co_return nullptr;
  if (!frame) throw InvalidDataException(Res::Get("Media.CannotBePlayed"));
  co_return co_await ImageService::GetInfoAsync(*frame);
}

}  // namespace Ivra::BasePlugin
