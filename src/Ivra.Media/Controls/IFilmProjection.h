#pragma once
#include <QImage>

#include "Ivra.Framework/Core/Event.h"

namespace Ivra::Media {

/// Makes the pictures that a media control shows of a film whose frames are not flat: a whole sphere, unrolled. Whoever
/// implements it draws elsewhere, so no call waits.
class IFilmProjection {
 public:
  virtual ~IFilmProjection() = default;

  /// From now on, pictures have the size of `view`. Gives the size with which frames are needed for that; `film` is
  /// their own, or empty where it is not known.
  virtual QSize FitTo(QSize view, QSize film) = 0;
  /// The latest frame counts. It is kept, as people look around in a paused film too.
  virtual void Show(const QImage& frame) = 0;
  /// A finger's step, in the item's own pixels.
  virtual void Rotate(QPointF step, bool isInertial) = 0;

  Event<QImage> PictureReady;
};

}  // namespace Ivra::Media
