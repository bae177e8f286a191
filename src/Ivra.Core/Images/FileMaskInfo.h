#pragma once
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Framework/Imaging/ShapeReader.h"

namespace Ivra::Core {

/// An outline into which a picture is painted, read from a ".kvxaml" file. Nothing here fails: what is wrong is
/// logged, a mask that cannot be read is a black square, and a picture that cannot be read is black.
class FileMaskInfo {
 public:
  static Task<std::shared_ptr<const FileMaskInfo>> CreateFromAsync(std::shared_ptr<IIvraFile> file);

  explicit FileMaskInfo(std::optional<QString> markup);

  /// What a `MaskedImage` takes as its mask. Nothing where the file is no mask, or could not be read.
  const std::optional<QString>& GetXaml() const { return _markup; }

  /// The picture inside the outline, which is stretched over all of it; without a picture, the markup's own fill.
  /// Painted on the pool. `maxSize` bounds the longer side.
  Task<QImage> GetFilledShapeAsync(std::shared_ptr<ImageInfo> image, int maxSize = 1024) const {
    return FillShapeAsync(_shape, std::move(image), maxSize);
  }
  static Task<QImage> FillShapeAsync(Framework::Shape shape, std::shared_ptr<ImageInfo> image, int maxSize);

 private:
  std::optional<QString> _markup;
  Framework::Shape _shape;
};

}  // namespace Ivra::Core
