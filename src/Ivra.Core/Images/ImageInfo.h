#pragma once
#include <QImage>

#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Core {

/// A handle on one picture, in a file or in memory. It reads nothing until it is asked, and any number of users may
/// read it at once.
class ImageInfo : public std::enable_shared_from_this<ImageInfo> {
 public:
  /// What a file that is no picture claims to be, so that layouts have something to work with.
  static constexpr QSize FailureSize{10, 10};

  /// Null for a null file.
  static std::shared_ptr<ImageInfo> Of(std::shared_ptr<IIvraFile> file);

  explicit ImageInfo(std::shared_ptr<IIvraFile> file) : _file(std::move(file)) {}
  /// `originalSize` is for a thumbnail: the size of the picture that it stands for.
  explicit ImageInfo(QByteArray encoded, std::optional<QSize> originalSize = {});

  /// Its source is one of these two.
  const std::shared_ptr<IIvraFile>& StorageFile() const { return _file; }
  const QByteArray& Bytes() const { return _bytes; }
  QString ToString() const;

  /// In pixels, upright. Nothing until it is loaded.
  std::optional<QSize> Size() const { return _size; }
  /// Reads the size, once. Tells whether it is the picture's true one.
  Task<bool> EnsureSizeLoadedAsync();

  /// A stream of the caller's own.
  Task<std::shared_ptr<ByteStream>> GetStreamAsync() const;
  /// Decodes on the pool. `maxSize` bounds the longer side; the rotation is in degrees, clockwise.
  Task<QImage> GetSoftwareBitmapAsync(std::optional<int> maxSize = {}, int rotation = 0) const;

 private:
  Task<bool> readSizeAsync();

  std::shared_ptr<IIvraFile> _file;
  QByteArray _bytes;
  std::optional<QSize> _size;
  std::optional<Task<bool>> _sizeReading;
};

/// What a view-model hands to its view; the empty source for null.
PictureSource GetImageSource(const std::shared_ptr<ImageInfo>& image);

}  // namespace Ivra::Core

namespace Ivra {
using Core::ImageInfo;
}
