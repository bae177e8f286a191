#pragma once
#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"

namespace Ivra::Framework::UI {

/// A picture that fills the window. It is opaque, without soft edges and round corners: that is drawn soonest, and
/// spares all that lies below it.
class BackgroundImage : public Ivra::Framework::UI::ImageEx {
  Q_OBJECT
  QML_ELEMENT
  /// Shows where the picture is translucent.
  Q_PROPERTY(QColor ground MEMBER _ground NOTIFY groundChanged)

 public:
  explicit BackgroundImage(QQuickItem* parent = nullptr);

  Q_SIGNAL void groundChanged();

 private:
  void reload();

  QColor _ground = Qt::black;
};

}  // namespace Ivra::Framework::UI
