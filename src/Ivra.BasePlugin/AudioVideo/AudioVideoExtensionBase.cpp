#include "Ivra.BasePlugin/AudioVideo/AudioVideoExtensionBase.h"

#include "Ivra.BasePlugin/Common/SourceFile.h"
#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {

void AudioVideoExtensionBase::Setup(Item& item) {
  item.CanAnnotate = true;
  item.CanCapture = true;
  item.CanExportAsFile = true;
  item.CanBePinned = false;
  item.CanBeTaped = false;
  item.PreferCloudStreaming = true;
}

std::shared_ptr<IIvraFile> AudioVideoExtensionBase::File() const { return SourceFileOf(GetItem()); }

std::shared_ptr<IIvraFile> AudioVideoExtensionBase::RequireFile() const {
  if (auto file = File()) return file;
  throw InvalidOperationException(Res::Get("Media.CannotBePlayed"));
}

void AudioVideoExtensionBase::SetFacts(QSize size, Milliseconds duration) {
  _size = size;
  _duration = duration;
  GetItem().InitialAspectRatio = AspectRatio();
}

Task<std::shared_ptr<ImageInfo>> AudioVideoExtensionBase::GetStillAsync(int maxSize) const {
  const auto file = File();
  if (!file) co_return nullptr;
  const std::optional<QImage> still = co_await file->GetScaledImageAsThumbnailAsync(maxSize);
  co_return co_await ImageService::GetInfoAsync(still.value_or(QImage()));
}

}  // namespace Ivra::BasePlugin
