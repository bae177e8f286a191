#pragma once
#include "../Cards.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.UI/Controls/Board/Annotation/AnnotationView.h"

namespace Ivra::UI {

/// A white card that takes ink. It covers the window from (100, 100) to (600, 350): a pixel is two units.
class Paper : public Cards {
 protected:
  BoardItem& showPaper(const Placement& place, const QString& site = {}) {
    return show(place, "{}", QString("AnnotationSite { anchors.fill: parent; disableAnimations: true; %1 }").arg(site));
  }
  static AnnotationSite& siteOf(BoardItem& item) { return *FindChildrenImplementing<AnnotationSite>(&item).at(0); }

  void write(const QList<QPointF>& points, Testing::WindowDriver::Pen pen = {}) {
    for (const QPointF point : points) _hands.PenTo(pen, point);
    _hands.LiftPen(pen);
  }
  std::vector<Ink::InkStroke> strokes() { return Testing::WaitFor(_instance.Annotation()->GetStrokesAsync()); }
  /// Once the pool has drawn what the next frame asks of it.
  QImage picture() {
    _hands.Picture();
    return _hands.Picture();
  }
  bool isInked(QPoint point) { return qGray(picture().pixel(point)) < 128; }

  BoardItem& _paper = showPaper({{350, 225}, {500, 250}});
  WorkspaceItemInstance& _instance = _paper.Instance();
};

}  // namespace Ivra::UI
