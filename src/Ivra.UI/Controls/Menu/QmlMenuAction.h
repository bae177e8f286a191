#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Core/Actions/MenuAction.h"

namespace Ivra::UI {

/// Tells QML about the core's action.
struct QmlMenuAction {
  Q_GADGET
  QML_FOREIGN(Ivra::Core::MenuAction)
  QML_NAMED_ELEMENT(MenuAction)
  QML_UNCREATABLE("An instance owns its actions.")
};

}  // namespace Ivra::UI
