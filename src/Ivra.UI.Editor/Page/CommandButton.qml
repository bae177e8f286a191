import QtQuick
import Ivra.Framework.UI

// A button of the page's bar: its icon, and below it what it does.
Pressable {
    id: root
    property alias icon: glyph.name
    property alias text: caption.text

    implicitWidth: Math.max(80, caption.implicitWidth + Style.gapM)
    implicitHeight: 64
    accessibleName: text

    Column {
        anchors.centerIn: parent
        width: parent.width
        spacing: 2
        Icon { id: glyph; anchors.horizontalCenter: parent.horizontalCenter }
        Label { id: caption; width: parent.width; horizontalAlignment: Text.AlignHCenter; font: Style.caption; Accessible.ignored: true }
    }
}
