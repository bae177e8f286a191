#include "Ivra.UI/Controls/Board/Internal/QuickInternals.h"

#include <private/qquickflickable_p.h>
#include <private/qquickitem_p.h>
#include <private/qquickwindow_p.h>

#include <ranges>

#include "Ivra.Framework/UI/Controls/Board/BoardInteractiveElement.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"

namespace Ivra::UI {
namespace {

struct Ungrabber : QQuickItem {
  static void Ungrab(QQuickItem& item) { (item.*&Ungrabber::mouseUngrabEvent)(); }
};

/// `isThere` gets each item with the point in its own coordinates.
template <class IsThere>
QQuickItem* findTopmost(QQuickItem& root, QPointF scenePoint, const IsThere& isThere) {
  const QQuickItemPrivate& inside = *QQuickItemPrivate::get(&root);
  if (!root.isVisible() || !root.isEnabled() || inside.culled) return nullptr;
  const QPointF point = root.mapFromScene(scenePoint);
  const bool isCutOff = root.clip() && !root.clipRect().contains(point);
  const QList<QQuickItem*> children =
      isCutOff || Framework::UI::IsWebPage(root) ? QList<QQuickItem*>() : inside.paintOrderChildItems();
  for (QQuickItem* child : children | std::views::reverse)
    if (QQuickItem* found = findTopmost(*child, scenePoint, isThere)) return found;
  return isThere(root, point) ? &root : nullptr;
}

}  // namespace

QQuickItem* TopmostAt(QQuickItem& root, QPointF scenePoint, const std::function<bool(const QQuickItem&)>& matches) {
  return findTopmost(root, scenePoint,
                     [&](const QQuickItem& item, QPointF point) { return matches(item) && item.contains(point); });
}

bool HasControlAt(QQuickItem& root, QPointF scenePoint) {
  return findTopmost(root, scenePoint, [](const QQuickItem& item, QPointF point) {
    const auto* control = qobject_cast<const BoardInteractiveElement*>(&item);
    return control && control->Covers(point);
  });
}

void SetCulled(QQuickItem& item, bool isCulled) { QQuickItemPrivate::get(&item)->setCulled(isCulled); }

void ForgetPlaceInFrame(QQuickItem& item) {
  if (!item.window() || !QQuickItemPrivate::get(&item)->itemNodeInstance) return;
  const auto takeOut = [&item] {  // On the render thread, while home waits.
    QSGNode* const node = QQuickItemPrivate::get(&item)->itemNodeInstance;
    if (node && node->parent()) node->parent()->removeChildNode(node);
  };
  QObject::connect(item.window(), &QQuickWindow::beforeSynchronizing, &item, takeOut,
                   static_cast<Qt::ConnectionType>(Qt::DirectConnection | Qt::SingleShotConnection));
}

void SetHoverFollowsFrames(QQuickWindow& window, bool follows) {
  QQuickDeliveryAgentPrivate& agent = *QQuickWindowPrivate::get(&window)->deliveryAgentPrivate();
  agent.frameSynchronousHoverEnabled = follows;
  // Qt 6.8 hovers again what the mouse has left, as soon as a finger moves across it.
  agent.hoverItems.remove_if([](const auto&, uint hoverId) { return !hoverId; });
}

bool CanScroll(const QQuickItem& item) {
  const auto* list = qobject_cast<const QQuickFlickable*>(&item);
  return list && list->isInteractive() &&
         (list->contentWidth() > list->width() || list->contentHeight() > list->height());
}

void TellOfLostTouch(QQuickItem& item, const QPointerEvent& event, const QEventPoint& point) {
  if (qobject_cast<QQuickFlickable*>(&item)) {
    Ungrabber::Ungrab(item);  // Or it stays "dragging" for ever.
  } else if (std::string_view(item.metaObject()->className()).starts_with("QtWebEngineCore")) {
    QTouchEvent cancel(QEvent::TouchCancel, event.pointingDevice(), {}, {point});
    cancel.setTimestamp(event.timestamp());
    QCoreApplication::sendEvent(&item, &cancel);
  }
}

}  // namespace Ivra::UI
