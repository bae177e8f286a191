#include "Ivra.Framework/UI/Controls/Pictures/BackgroundImage.h"

#include <QPainter>

namespace Ivra::Framework::UI {

BackgroundImage::BackgroundImage(QQuickItem* parent) : ImageEx(parent, Stretch::UniformToFill) {
  IsOpaque = true;
  IsCached = false;
  connect(this, &BackgroundImage::groundChanged, this, &BackgroundImage::reload);
  reload();
}

void BackgroundImage::reload() {
  Load(PictureSourceOf(Source()).value_or(PictureSource()), [ground = _ground](const QImage& pixels) {
    QImage opaque(pixels.size(), QImage::Format_RGB32);
    opaque.fill(ground);
    QPainter(&opaque).drawImage(0, 0, pixels);
    return opaque;
  });
}

}  // namespace Ivra::Framework::UI
