#pragma once
#include <QMap>

#include "Ivra.Core/Images/ImageInfo.h"

namespace Ivra::Core {

enum class ThumbnailType { None, Preview, Icon };

/// The pictures that stand for a universe or a group of universes. Finding them decodes nothing and never fails.
struct Thumbnails {
  std::shared_ptr<ImageInfo> Preview;
  std::shared_ptr<ImageInfo> Icon;

  /// An icon wins over a preview.
  ThumbnailType MainThumbnailType() const;
  QString ToString() const;

  /// From "_icon.png", "_preview.jpg" and their like in a universe's folder.
  static Task<Thumbnails> CreateAsync(std::shared_ptr<IIvraFolder> universe);

  /// From "Retail_icon.png" and its like in a source's folder. A group without pictures borrows those of a subgroup,
  /// which must come after it in the list, or else of one of its universes.
  static Task<QMap<QString, Thumbnails>> GetAllThumbailsAsync(std::shared_ptr<IIvraFolder> root, QStringList groups);
};

}  // namespace Ivra::Core

namespace Ivra {
using Core::Thumbnails, Core::ThumbnailType;
}
