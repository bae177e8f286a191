#pragma once
#include <QColor>

#include "Ivra.Core/Images/FileMaskInfo.h"
#include "Ivra.Core/Images/ImageInfo.h"

namespace Ivra::Core::ImageService {

/// Null for a null file.
Task<std::shared_ptr<ImageInfo>> GetInfoAsync(std::shared_ptr<IIvraFile> file, bool loadSize = false);

/// For an encoded picture in memory, with its size loaded. Null where there are no bytes, or none can be read.
Task<std::shared_ptr<ImageInfo>> GetInfoAsync(QByteArray encoded);
Task<std::shared_ptr<ImageInfo>> GetInfoAsync(std::shared_ptr<ByteStream> stream);

/// For a picture that was drawn or decoded here: a page, a video's frame. Null for a null picture.
/// `originalSize` is for a thumbnail: the size of the picture that it stands for.
Task<std::shared_ptr<ImageInfo>> GetInfoAsync(QImage image, std::optional<QSize> originalSize = {});

inline Task<std::shared_ptr<const FileMaskInfo>> GetMaskInfoAsync(std::shared_ptr<IIvraFile> file) {
  return FileMaskInfo::CreateFromAsync(std::move(file));
}

/// The mean of the pixels that are not grey; black if there are none. Transparent where the picture cannot be read.
Task<QColor> GetAverageColorAsync(std::shared_ptr<IIvraFile> file);

}  // namespace Ivra::Core::ImageService

namespace Ivra {
namespace ImageService = Core::ImageService;
}
