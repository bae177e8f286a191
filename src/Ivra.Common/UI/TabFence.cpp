#include "Ivra.Common/UI/TabFence.h"

#include <private/qquickitem_p.h>

#include "Ivra.Framework/UI/Lists/RowFocus.h"

namespace Ivra::Common {

TabFence::TabFence(QQuickItem* parent) : QQuickItem(parent) { setFlag(ItemIsFocusScope); }

/// Qt itself tabs on only from an item that is a stop of the Tab key, which a dialog's frame is not.
void TabFence::keyPressEvent(QKeyEvent* event) {
  const bool isTab = event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab;
  event->setAccepted(isTab);
  if (isTab) QQuickItemPrivate::focusNextPrev(window()->activeFocusItem(), event->key() == Qt::Key_Tab);
  if (event->key() == Qt::Key_Escape) QQuickItemPrivate::get(this)->isTabFence = false;
}

/// Qt leads the Tab key past whatever is a fence.
void TabFence::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  if (change == ItemActiveFocusHasChanged)
    QQuickItemPrivate::get(this)->isTabFence = data.boolValue && !Framework::UI::RowFocus::IsByTab(*window());
}

}  // namespace Ivra::Common
