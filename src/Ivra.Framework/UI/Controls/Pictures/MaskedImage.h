#pragma once
#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"

namespace Ivra::Framework::UI {

/// A picture cut to a shape, centred and never enlarged. Markup that is no shape shows as a small red disc.
class MaskedImage : public Ivra::Framework::UI::ImageEx {
  Q_OBJECT
  QML_ELEMENT
  /// The picture, as `ImageEx.source` takes it. Without one, the shape is filled as its markup says.
  Q_PROPERTY(QVariant imageSource MEMBER _imageSource NOTIFY changed)
  /// The shape, as markup for `ReadShape`. Without one, the whole picture is shown.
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
