#pragma once
#include <QPainterPath>

#include "Ivra.Framework/UI/Controls/Buttons/PressArea.h"

namespace Ivra::Framework::UI {

/// A shape, as view-models hand it to an `OutlineArea`. Cheap to copy.
struct Outline {
  Q_GADGET
  QML_ANONYMOUS

 public:
  QPainterPath Path;

  bool operator==(const Outline&) const = default;
};

/// One area of an `OutlineMap`, which places and draws it. It takes presses inside its outline only, each area from a
/// finger of its own. Where areas overlap, only the last one does, also while it is disabled.
class OutlineArea : public Ivra::Framework::UI::PressArea {
  Q_OBJECT
  QML_ELEMENT
  /// In the units of the map's box.
  Q_PROPERTY(Ivra::Framework::UI::Outline outline MEMBER _outline NOTIFY outlineChanged)
  Q_PROPERTY(QColor fill MEMBER _fill NOTIFY lookChanged)
  /// Draws its outline thicker, and over those of its neighbours.
  Q_PROPERTY(bool selected MEMBER _isSelected NOTIFY lookChanged)

 public:
  explicit OutlineArea(QQuickItem* parent = nullptr);

  const QPainterPath& Path() const { return _outline.Path; }
  const QColor& Fill() const { return _fill; }
  bool IsSelected() const { return _isSelected; }
  /// For the map, whose units `placement` turns into its own pixels.
  void Place(const QTransform& placement);

  bool contains(const QPointF& point) const override;

 Q_SIGNALS:
  void outlineChanged();
  void lookChanged();

 private:
  bool covers(const QPointF& point) const { return _outline.Path.contains(_toOutline.map(point)); }

  Outline _outline;
  QColor _fill = Qt::transparent;
  bool _isSelected = false;
  QTransform _toOutline;
};

}  // namespace Ivra::Framework::UI
