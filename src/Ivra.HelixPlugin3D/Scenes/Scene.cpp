/*
 * Turns an image into a shared picture of plain RGBA bytes and finds out once, from its pixels,
 * whether any part is see-through.
 */
#include "Ivra.HelixPlugin3D/Scenes/Scene.h"

namespace Ivra::HelixPlugin3D {
namespace {

bool hasAlpha(const QImage& pixels) {
  for (int y = 0; y < pixels.height(); ++y) {
    const uchar* line = pixels.constScanLine(y);
    for (int x = 0; x < pixels.width(); ++x)
      if (line[4 * x + 3] < 0xFF) return true;
  }
  return false;
}

}  // namespace

SharedPicture ToScenePicture(QImage image) {
  if (image.isNull()) return nullptr;
  // Comes first, as hasAlpha takes every fourth byte for alpha.
  image.convertTo(QImage::Format_RGBA8888);
  const bool isSeeThrough = hasAlpha(image);
  return std::make_shared<ScenePicture>(std::move(image), isSeeThrough);
}

}  // namespace Ivra::HelixPlugin3D
