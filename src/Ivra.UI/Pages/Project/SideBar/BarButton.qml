import QtQuick
import Ivra.Framework.UI

// A command in a side bar's panel, where there is little room: its text wraps.
Pressable {
    id: root
    property alias icon: glyph.name
    property alias text: caption.text

    width: parent.width
    implicitHeight: Math.max(Style.touch, caption.height + Style.gapM)
    fill: Style.wash
    accessibleName: text

    Icon { id: glyph; x: 12; anchors.verticalCenter: parent.verticalCenter }
    Label {
        id: caption
        anchors { left: glyph.right; leftMargin: 12; right: parent.right; rightMargin: Style.gapS; verticalCenter: parent.verticalCenter }
        font: Style.label
        wrapMode: Text.Wrap
        Accessible.ignored: true
    }
}
