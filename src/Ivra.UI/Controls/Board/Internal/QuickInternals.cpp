#include "Ivra.UI/Controls/Board/Internal/QuickInternals.h"

#include <private/qquickflickable_p.h>
#include <private/qquickitem_p.h>
#include <private/qquickwindow_p.h>

#include <ranges>

#include "Ivra.Framework/UI/VisualTreeExtensions.h"

namespace Ivra::UI {
namespace {

struct Ungrabber : QQuickItem {
  static void Ungrab(QQuickItem& item) { (item.*&Ungrabber::mouseUngrabEvent)(); }
};

}  // namespace

QQuickItem* TopmostAt(QQuickItem& root, QPointF scenePoint, const std::function<bool(const QQuickItem&)>& matches) {
  const QQuickItemPrivate& inside = *QQuickItemPrivate::get(&root);
  if (!root.isVisible() || !root.isEnabled() || inside.culled) return nullptr;
  const auto contains = [&] { return root.contains(root.mapFromScene(scenePoint)); };
  if (root.clip() && !contains()) return nullptr;
  const QList<QQuickItem*> children =
      Framework::UI::IsWebPage(root) ? QList<QQuickItem*>() : inside.paintOrderChildItems();
  for (QQuickItem* child : children | std::views::reverse)
    if (QQuickItem* found = TopmostAt(*child, scenePoint, matches)) return found;
  return matches(root) && contains() ? &root : nullptr;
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
  QQuickWindowPrivate::get(&window)->deliveryAgentPrivate()->frameSynchronousHoverEnabled = follows;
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
