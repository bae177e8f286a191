#include "Ivra.Framework/UI/Controls/Board/BoardInteractiveElement.h"

#include "Ivra.Framework/UI/VisualTreeExtensions.h"

namespace Ivra::Framework::UI {

void BoardInteractiveElement::Cancel() {
  if (std::exchange(_isCancelled, true)) return;
  if (window()) {
    for (QQuickItem* part : FindChildrenImplementing<QQuickItem>(this))
      if (part->acceptedMouseButtons()) part->ungrabMouse();
  }
  Q_EMIT takesInputChanged();
  Q_EMIT cancelled();
}

void BoardInteractiveElement::Restore() {
  if (std::exchange(_isCancelled, false)) Q_EMIT takesInputChanged();
}

bool BoardInteractiveElement::OnManipulationStarted(QInputDevice::DeviceType device, double scale) const {
  return _keepsTouch || (_keepsMouse && device == QInputDevice::DeviceType::Mouse && scale == 1);
}

bool BoardInteractiveElement::contains(const QPointF& point) const { return !_isCancelled && Covers(point); }

bool BoardInteractiveElement::Covers(QPointF point) const {
  if (!_isHitTestVisible) return false;
  if (containmentMask()) return QQuickItem::contains(point);
  return (boundingRect() + (QMarginsF() + _touchMargin)).contains(point);
}

QObject* BoardInteractiveElement::inputMask() {
  if (TakesInput()) return nullptr;
  if (!_nowhere) _nowhere = std::make_unique<QQuickItem>();
  return _nowhere.get();
}

}  // namespace Ivra::Framework::UI
