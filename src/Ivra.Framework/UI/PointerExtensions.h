#pragma once
#include <QPointerEvent>

// What kind of pointer an event comes from.
namespace Ivra::Framework::UI {

/// Whether the event comes from a pen. Also true for the mouse event that Qt makes of a pen's.
bool IsPen(const QPointerEvent& event);

/// Whether the pointer erases: a pen that touches with its eraser end or with its barrel button held, or a mouse with
/// its right button held.
bool IsEraser(const QPointerEvent& event);

/// Whether the pointer writes like a pen without being one: a mouse with its middle button held, or any pointer while
/// Control is held.
bool IsVirtualPen(const QPointerEvent& event);

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::IsEraser, Framework::UI::IsPen, Framework::UI::IsVirtualPen;
}
