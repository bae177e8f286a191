#pragma once
#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"

namespace Ivra::Framework::UI {

/// A picture cut to a shape, centred and never enlarged. Markup that is no shape shows as a small red disc.
class MaskedImage : public Ivra::Framework::UI::ImageEx {
  Q_OBJECT
  QML_ELEMENT
  /// What `ImageEx` takes as its source. Without one, the shape shows in its own fill.
  Q_PROPERTY(QVariant imageSource MEMBER _imageSource NOTIFY changed)
  /// Markup for `ReadShape`. Without one, the picture is whole.
  Q_PROPERTY(QString mask MEMBER _mask NOTIFY changed)

 public:
  explicit MaskedImage(QQuickItem* parent = nullptr);

  Q_SIGNAL void changed();

 private:
  void reload();

  QVariant _imageSource;
  QString _mask;
};

}  // namespace Ivra::Framework::UI
