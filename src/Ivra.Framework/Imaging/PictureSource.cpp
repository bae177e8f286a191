#include "Ivra.Framework/Imaging/PictureSource.h"

namespace Ivra::Framework {

PictureSource::PictureSource(std::shared_ptr<IIvraFile> file) {
  if (file) Content = std::move(file);
}

PictureSource::PictureSource(QByteArray bytes) {
  if (!bytes.isEmpty()) Content = std::move(bytes);
}

PictureSource::PictureSource(QImage pixels) {
  if (!pixels.isNull()) Content = std::move(pixels);
}

PictureSource::PictureSource(QString address) {
  if (!address.isEmpty()) Content = std::move(address);
}

bool PictureSource::operator==(const PictureSource& other) const {
  const auto* pixels = std::get_if<QImage>(&Content);
  const auto* otherPixels = std::get_if<QImage>(&other.Content);
  return pixels && otherPixels ? pixels->cacheKey() == otherPixels->cacheKey() : Content == other.Content;
}

}  // namespace Ivra::Framework
