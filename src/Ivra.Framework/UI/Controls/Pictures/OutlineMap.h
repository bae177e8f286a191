#pragma once
#include <QTransform>

#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/UI/Controls/Board/IDrawnForSize.h"
#include "Ivra.Framework/UI/Controls/Pictures/OutlineArea.h"

namespace Ivra::Framework::UI {

/// Draws all `OutlineArea`s in it as one picture, with as many pixels as it has on the screen. The drawing is scaled
/// to fit, and centred. It is made on the pool: a change of one area costs that area and its neighbours.
///
///     OutlineMap {
///         box: Qt.size(300, 200)
///         Repeater { model: root.areas; OutlineArea { outline: …; fill: …; Accessible.name: …; onClicked: … } }
///     }
class OutlineMap : public QQuickItem, public IDrawnForSize {
  Q_OBJECT
  QML_ELEMENT
  /// What the drawing fits into, in the units of the outlines.
  Q_PROPERTY(QSizeF box MEMBER _box NOTIFY placementChanged)
  Q_PROPERTY(QColor strokeColor MEMBER _strokeColor NOTIFY strokeChanged)
  /// In the units of the outlines.
  Q_PROPERTY(qreal strokeThickness MEMBER _strokeThickness NOTIFY strokeChanged)

 public:
  explicit OutlineMap(QQuickItem* parent = nullptr);

  Task<> SharpenAsync() override;

 Q_SIGNALS:
  void placementChanged();
  void strokeChanged();

 private:
  std::vector<OutlineArea*> areas() const;
  QSize wantedPixels() const;
  bool isSharp() const;
  void watchSharpness();
  void markDirty(QRectF part);
  Task<> drawAsync();

  void updatePolish() override;
  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
  void geometryChange(const QRectF& geometry, const QRectF& previous) override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;

  QSizeF _box;
  QColor _strokeColor = Qt::white;
  qreal _strokeThickness = 1;

  QTransform _placement;
  bool _isPlaced = false;
  QRectF _dirty;  // What is yet to be drawn anew, in the item's coordinates.
  QImage _pixels;
  QSize _lastWanted;
  Subscription _frames;
  Timer _rest;
  LatestRun _life;
  Task<> _drawing = CompletedTask();
  bool _isDrawing = false;  // Not `_drawing.IsDone()`, which is true only some turns after the last look at `_dirty`.
};

}  // namespace Ivra::Framework::UI
