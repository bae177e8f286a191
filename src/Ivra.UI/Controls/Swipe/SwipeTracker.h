#pragma once
#include <QPointF>
#include <QSizeF>

#include "Ivra.UI/Controls/Swipe/RevealSwipeBehavior.h"

namespace Ivra::UI {

/// Follows one drag of a `SwipeButton`'s face. The first direction that has a behaviour keeps the drag to its end.
class SwipeTracker : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  IVRA_PROPERTY(Ivra::UI::RevealSwipeBehavior*, SwipeUp, swipeUp)
  IVRA_PROPERTY(Ivra::UI::RevealSwipeBehavior*, SwipeLeft, swipeLeft)
  IVRA_PROPERTY(Ivra::UI::RevealSwipeBehavior*, SwipeDown, swipeDown)
  IVRA_PROPERTY(Ivra::UI::RevealSwipeBehavior*, SwipeRight, swipeRight)
  IVRA_PROPERTY(double, StartThreshold, startThreshold, 5)
  /// Null between swipes.
  IVRA_READONLY_PROPERTY(Ivra::UI::RevealSwipeBehavior*, Active, active)
  /// Of the face from its place.
  IVRA_READONLY_PROPERTY(QPointF, Offset, offset)

 public:
  /// `travel` is the whole way since the press.
  Q_INVOKABLE void Follow(QPointF travel, QSizeF face);
  Q_INVOKABLE void Release();
  /// Runs nothing.
  Q_INVOKABLE void Cancel();

 private:
  void choose(QPointF travel);

  QPointF _direction;
};

}  // namespace Ivra::UI
