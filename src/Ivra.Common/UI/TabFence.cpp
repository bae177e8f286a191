#include "Ivra.Common/UI/TabFence.h"

#include <private/qquickitem_p.h>

namespace Ivra::Common {

TabFence::TabFence(QQuickItem* parent) : QQuickItem(parent) {
  setFlag(ItemIsFocusScope);
  QQuickItemPrivate::get(this)->isTabFence = true;
}

/// Qt itself tabs on only from an item that is a stop of the Tab key, which a dialog's frame is not.
void TabFence::keyPressEvent(QKeyEvent* event) {
  const bool isTab = event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab;
  event->setAccepted(isTab);
  if (isTab) QQuickItemPrivate::focusNextPrev(window()->activeFocusItem(), event->key() == Qt::Key_Tab);
}

}  // namespace Ivra::Common
