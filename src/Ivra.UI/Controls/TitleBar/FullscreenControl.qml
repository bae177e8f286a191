import QtQuick
import Ivra.Framework.UI

// Into full screen and out again, from the window's corner: the desktop's title bar takes no buttons of ours.
RoundButton {
    readonly property bool isFullscreen: Window.visibility === Window.FullScreen

    x: parent.width - width
    diameter: 36
    fill: Style.alpha(Style.panelDeep, 0.4)
    foreground: Style.textSoft
    icon: isFullscreen ? "fullscreen_exit" : "fullscreen"
    accessibleName: isFullscreen ? Res.Get("Shell.LeaveFullscreen") : Res.Get("Shell.EnterFullscreen")
}
