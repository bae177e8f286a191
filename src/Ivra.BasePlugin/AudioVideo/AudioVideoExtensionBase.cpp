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

QString AudioVideoExtensionBase::ExtensionIcon() const {
  return "m 33 41 0 2 0 44 63 0 0 -46 -63 0 z m 4 4 55 0 0 38 -55 0 0 -38 z m 18.125 5.306641 0 13.71289 L 55.123 "
         "77.732422 58.123 76 66.998 70.876953 78.873 64.019531 67 57.164062 55.125 50.306641 Z m 4 6.929687 5.873047 "
         "3.392578 5.875 3.390625 -5.875 3.392578 -5.875 3.390625 0.002 -6.783203 0 -6.783203 z";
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
