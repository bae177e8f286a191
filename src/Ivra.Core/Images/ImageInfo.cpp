#include "Ivra.Core/Images/ImageInfo.h"

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"

namespace Ivra::Core {

std::shared_ptr<ImageInfo> ImageInfo::Of(std::shared_ptr<IIvraFile> file) {
  return file ? std::make_shared<ImageInfo>(std::move(file)) : nullptr;
}

ImageInfo::ImageInfo(QByteArray encoded, std::optional<QSize> originalSize)
    : _bytes(std::move(encoded)), _size(originalSize) {
  if (_size) _sizeReading = TaskFromResult(true);
}

QString ImageInfo::ToString() const {
  return _file ? _file->Path().ToString() : QString("a picture of %1 bytes").arg(_bytes.size());
}

Task<bool> ImageInfo::EnsureSizeLoadedAsync() {
  if (!_sizeReading) _sizeReading = readSizeAsync();
  return *_sizeReading;
}

Task<bool> ImageInfo::readSizeAsync() {
  const auto self = shared_from_this();
  try {
    if (_file) {
      const IvraImageProperties properties = co_await _file->GetImagePropertiesAsync();
      _size = QSize(properties.Width, properties.Height);
    } else {
      _size = co_await ReadInBackground(co_await GetStreamAsync(), &Framework::ReadImageSize);
    }
    co_return true;
  } catch (const std::exception&) {
    if (_file) _size = FailureSize;
    co_return false;
  }
}

Task<std::shared_ptr<ByteStream>> ImageInfo::GetStreamAsync() const {
  if (_file) return _file->OpenReadWithContentTypeAsync();
  return TaskFromResult<std::shared_ptr<ByteStream>>(std::make_shared<MemoryStream>(_bytes));
}

Task<QImage> ImageInfo::GetSoftwareBitmapAsync(std::optional<int> maxSize, int rotation) const {
  const auto self = shared_from_this();
  if (_file) co_return co_await DecodeImageAsync(_file, maxSize, rotation);
  co_return co_await DecodeImageAsync(co_await GetStreamAsync(), maxSize, rotation);
}

PictureSource GetImageSource(const std::shared_ptr<ImageInfo>& image) {
  if (!image) return {};
  return image->StorageFile() ? PictureSource(image->StorageFile()) : PictureSource(image->Bytes());
}

}  // namespace Ivra::Core
