#include "Ivra.Framework/UI/Controls/Pictures/BackgroundImage.h"

#include "Ivra.Framework/Imaging/Imaging.h"

namespace Ivra::Framework::UI {

BackgroundImage::BackgroundImage(QQuickItem* parent) : ImageEx(parent, Stretch::UniformToFill) {
  IsOpaque = true;
  IsCached = false;
  connect(this, &BackgroundImage::groundChanged, this, &BackgroundImage::reload);
  reload();
}

void BackgroundImage::reload() {
  Load(PictureSourceOf(Source()).value_or(PictureSource()),
       [ground = _ground](const QImage& pixels) { return OnGround(pixels, ground); });
}

}  // namespace Ivra::Framework::UI
