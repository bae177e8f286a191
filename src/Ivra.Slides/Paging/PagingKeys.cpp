#include "Ivra.Slides/Paging/PagingKeys.h"

#include <QQuickWindow>

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IUIService.h"

namespace Ivra::Slides {

bool PagingKeys::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::KeyPress || watched != window() || !isVisible() || !isEnabled()) return false;
  const int key = static_cast<QKeyEvent*>(event)->key();
  const bool isArrow = key == Qt::Key_Left || key == Qt::Key_Right;
  const QQuickItem* const focused = window()->activeFocusItem();
  const bool isTyping = focused && focused->flags().testFlag(ItemAcceptsInputMethod);
  const bool isOnSlider = focused && focused->property("keyStep").isValid();
  if (isArrow && (isTyping || isOnSlider)) return false;
  if (isTyping && parentItem()->isAncestorOf(focused)) return false;

  const auto ui = TryResolve<IUIService>();
  if (ui && ui->HasOpenPopups()) return false;  // The keys belong to what covers the board.

  if (key == Qt::Key_Left || key == Qt::Key_PageUp || key == Qt::Key_F18) Q_EMIT previous();
  if (key == Qt::Key_Right || key == Qt::Key_PageDown || key == Qt::Key_F20) Q_EMIT next();
  return false;
}

void PagingKeys::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  if (change == ItemSceneChange && data.window) data.window->installEventFilter(this);
}

}  // namespace Ivra::Slides
