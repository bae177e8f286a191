#include "Ivra.Media/Items/MediaFile.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Imaging/MediaProbe.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::Media {
namespace {

Task<std::optional<Framework::MediaFacts>> readFactsAsync(std::shared_ptr<IIvraFile> file) {
  co_return co_await ReadInBackground(co_await OpenForStreamingAsync(file), &Framework::ReadMediaFacts);
}

}  // namespace

QString NameOf(const IPlayableMedia& media) {
  return dynamic_cast<const Sdk::IItemExtension&>(media).shared_from_this()->Name();
}

Task<std::shared_ptr<ByteStream>> OpenForStreamingAsync(const std::shared_ptr<IIvraFile>& file) {
  const auto inCloud = std::dynamic_pointer_cast<IIvraCloudFile>(file);
  return inCloud ? inCloud->OpenReadAsync(false) : file->OpenStreamForReadAsync();
}

Task<IvraVideoProperties> GetVideoPropertiesAsync(std::shared_ptr<IIvraFile> file) {
  const IvraVideoProperties told = co_await file->GetVideoPropertiesAsync();
  const bool isKnown = told.Width > 0 && told.Height > 0;
  if (isKnown || !std::dynamic_pointer_cast<IIvraCloudFile>(file)) co_return told;
  const auto reading = readFactsAsync(file);
  if (co_await FailureOf(reading)) co_return told;  // Playing it will say why.
  const std::optional<Framework::MediaFacts> facts = reading.Result();
  co_return facts ? IvraVideoProperties{facts->Duration, facts->VideoSize.width(), facts->VideoSize.height()} : told;
}

}  // namespace Ivra::Media
