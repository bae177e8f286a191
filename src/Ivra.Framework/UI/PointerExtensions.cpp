#include "Ivra.Framework/UI/PointerExtensions.h"

namespace Ivra::Framework::UI {
namespace {

Qt::MouseButtons buttonsOf(const QPointerEvent& event) {
  return event.isSinglePointEvent() ? static_cast<const QSinglePointEvent&>(event).buttons() : Qt::NoButton;
}

}  // namespace

bool IsPen(const QPointerEvent& event) {
  return event.pointerType() == QPointingDevice::PointerType::Pen ||
         event.pointerType() == QPointingDevice::PointerType::Eraser;
}

bool IsEraser(const QPointerEvent& event) {
  const Qt::MouseButtons buttons = buttonsOf(event);
  if (!IsPen(event)) return buttons.testFlag(Qt::RightButton);
  const bool isInContact = buttons.testFlag(Qt::LeftButton);
  return isInContact && (event.pointerType() == QPointingDevice::PointerType::Eraser || buttons & Qt::RightButton);
}

bool IsVirtualPen(const QPointerEvent& event) {
  return buttonsOf(event).testFlag(Qt::MiddleButton) || event.modifiers().testFlag(Qt::ControlModifier);
}

}  // namespace Ivra::Framework::UI
