#pragma once
#include "Ivra.Common/UI/TabFence.h"

namespace Ivra::UI {

/// Around a dialog: the Tab key stays in it.
class FocusFence : public Ivra::Common::TabFence {
  Q_OBJECT
  QML_ELEMENT

 public:
  using TabFence::TabFence;
};

}  // namespace Ivra::UI
