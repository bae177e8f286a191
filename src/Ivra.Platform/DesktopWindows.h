#pragma once
#include <QString>

class QWindow;

/// What the desktop does for the windows of this program.
namespace Ivra::Platform {

/// False on a bare X server, where a window keeps the place that the program gives it, and nobody maximises it.
bool DesktopArrangesWindows();

/// Also where it was minimised.
void BringToFront(QWindow& window);

/// On X11, another scale of the desktop enlarges what a window shows, and Qt goes on taking the window for as large as
/// before: most of it would be cut off.
void TakeSizeAnew(QWindow& window);

/// Wayland lets a window come to the front by the tap that has started a program. That start gets a token, which any
/// process may use once. Takes it from the environment, so that no program started later has it; may be empty.
QString TakeActivationToken();
/// For the next window that opens or asks to be activated.
void UseActivationToken(const QString& token);

/// X11 desktops wait for the window of a started program, and show that. This tells them that none will come.
void AnnounceNoWindow();

}  // namespace Ivra::Platform
