#include "Ivra.Media/Controls/FrameSize.h"

#include <QQuickWindow>

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/PictureCache.h"

namespace Ivra::Media {

/// A film is never drawn larger than it is, and not anew for each pixel of a pinch.
QSize FrameSizeFor(const QQuickItem* screen, QSize filmSize) {
  if (!screen || !screen->window()) return {};
  constexpr int step = 32;
  const double density = QLineF(screen->mapToScene({0, 0}), screen->mapToScene({1, 0})).length() *
                         screen->window()->effectiveDevicePixelRatio();
  const double length =
      std::min<double>(std::max(screen->width(), screen->height()) * density, Framework::PictureCache::LongestSide);
  const QSize whole = filmSize.isEmpty() ? QSize(1440, 1080) : filmSize;
  return Framework::FitWithin(whole, std::max(1, qCeil(length / step)) * step);
}

QSize ShapeOf(const QQuickItem* screen) {
  if (!screen || screen->size().isEmpty()) return {};
  constexpr double longest = Framework::PictureCache::LongestSide;
  return screen->size().scaled(longest, longest, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
}

}  // namespace Ivra::Media
