#include "Ivra.UI/Services/Dialogs/FocusFence.h"

#include <private/qquickitem_p.h>

namespace Ivra::UI {

FocusFence::FocusFence(QQuickItem* parent) : QQuickItem(parent) {
  setFlag(ItemIsFocusScope);
  QQuickItemPrivate::get(this)->isTabFence = true;
}

/// Qt itself tabs on only from an item that is a stop of the Tab key, which a dialog's frame is not.
void FocusFence::keyPressEvent(QKeyEvent* event) {
  const bool isTab = event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab;
  event->setAccepted(isTab);
  if (isTab) QQuickItemPrivate::focusNextPrev(window()->activeFocusItem(), event->key() == Qt::Key_Tab);
}

}  // namespace Ivra::UI
