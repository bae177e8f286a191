import QtQuick
import Ivra.Framework.UI

// An icon on a disc. Inside a board item, take ChromeButton.
Pressable {
    id: root
    property alias icon: glyph.name
    property int diameter: Style.control
    property bool checked: false
    property bool hasBackground: true
    property color foreground: checked && hasBackground ? (overPaper ? Style.text : Style.panelDeep)
                             : overPaper ? Style.ink : Style.text

    implicitWidth: Math.max(Style.touch, diameter)
    implicitHeight: implicitWidth
    inset: (width - diameter) / 2
    radius: diameter / 2
    fill: !hasBackground ? "transparent"
        : checked ? (overPaper ? Style.accent : Style.chosen)
        : overPaper ? Style.paperWash : Style.wash
    accessibleName: glyph.meaning
    Accessible.checked: checked

    Icon { id: glyph; anchors.centerIn: parent; size: root.diameter < Style.touch ? 20 : 28; color: root.foreground }
}
