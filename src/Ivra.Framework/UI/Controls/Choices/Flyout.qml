import QtQuick
import QtQuick.Templates as T
import Ivra.Framework.UI

// A dark panel below its parent, or above where there is no room, on pages and in dialogs. It closes by choice, by Escape,
// or when it was left alone. Where one person works, add Popup.CloseOnPressOutsideParent. While it is open, Qt keeps all
// fingers from the board: over that, and in its bars, take ItemFlyout.
T.Popup {
    id: root
    property int idleMs: 15000
    property bool opensUpwards: false

    function toggle() { visible ? close() : open() }
    function keepOpen() { idle.restart() }

    y: opensUpwards ? -height - Style.gapS : (parent?.height ?? 0) + Style.gapS
    implicitWidth: contentWidth + leftPadding + rightPadding
    implicitHeight: contentHeight + topPadding + bottomPadding
    margins: Style.gapS
    padding: Style.gapS
    focus: true
    closePolicy: T.Popup.CloseOnEscape
    enter: Transition { NumberAnimation { property: "opacity"; from: 0; to: 1; duration: Style.quick } }
    onAboutToShow: {
        const below = parent.Window.height - parent.mapToItem(null, 0, parent.height).y
        const above = parent.mapToItem(null, 0, 0).y
        opensUpwards = below < implicitHeight + Style.gapM && above > below
        keepOpen()
    }

    readonly property Timer idle: Timer { interval: root.idleMs; onTriggered: root.close() }

    background: Card {
        radius: Style.radiusControl + Style.gapXS
        color: Style.panelDeep
        border.color: Style.line
    }
}
