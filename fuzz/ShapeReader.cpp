/*
 * Reads the input as a shape and, if there is one, paints it stretched over a small transparent
 * picture.
 */
#include "Ivra.Framework/Imaging/ShapeReader.h"

#include <QPainter>

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  const auto shape = Ivra::Framework::ReadShape(QString::fromUtf8(data, static_cast<qsizetype>(size)));
  if (!shape) return 0;
  QImage image(32, 32, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter(&image).fillPath(shape->StretchedOver(image.rect()), Qt::black);
  return 0;
}
