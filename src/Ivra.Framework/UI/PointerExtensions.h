#pragma once
#include <QPointerEvent>

// What kind of pointer an event comes from.
namespace Ivra::Framework::UI {

/// Also true for the mouse event that Qt makes of a pen.
bool IsPen(const QPointerEvent& event);

/// In contact with its eraser end, its barrel button or the right mouse button.
bool IsEraser(const QPointerEvent& event);

/// A mouse with its middle button held, or any pointer while Control is held, writes like a pen.
bool IsVirtualPen(const QPointerEvent& event);

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::IsEraser, Framework::UI::IsPen, Framework::UI::IsVirtualPen;
}
