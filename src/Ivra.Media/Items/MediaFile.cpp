#include "Ivra.Media/Items/MediaFile.h"

#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"

namespace Ivra::Media {

QString NameOf(const IPlayableMedia& media) {
  return media.File() ? GetFriendlyNameWithoutGroups(*media.File()) : QString();
}

Task<std::shared_ptr<ByteStream>> OpenForStreamingAsync(const std::shared_ptr<IIvraFile>& file) {
  const auto inCloud = std::dynamic_pointer_cast<IIvraCloudFile>(file);
  return inCloud ? inCloud->OpenReadAsync(false) : file->OpenStreamForReadAsync();
}

}  // namespace Ivra::Media
