#include "Ivra.UI/Services/Dialogs/FocusFence.h"

#include <private/qquickitem_p.h>

namespace Ivra::UI {

FocusFence::FocusFence(QQuickItem* parent) : QQuickItem(parent) {
  setFlag(ItemIsFocusScope);
  QQuickItemPrivate::get(this)->isTabFence = true;
}

}  // namespace Ivra::UI
