import QtQuick
import Ivra.Framework.UI

// The plus in the bottom left corner of a note, which offers the next of the pad. The board fades and scales this
// item; the command gets the button inside.
Item {
    id: root
    required property var theme
    property alias command: button.command
    property alias accessibleName: button.accessibleName

    width: button.width
    height: button.height
    transformOrigin: Item.BottomLeft

    ChromeButton {
        id: button
        icon: "add"
        hasBackground: false
        baseColor: Style.alpha(root.theme.darkDarkColor, 0.6)
        commandParameter: button
    }
}
