import QtQuick
import Ivra.Framework.UI

// One subject of the settings: its name, a word on what it is for, and its controls.
Rectangle {
    id: root
    property alias title: heading.text
    property alias explanation: sentence.text
    default property alias content: column.data

    width: parent ? parent.width : 0
    height: column.height + 2 * Style.gapL
    radius: Style.radiusControl
    color: Style.wash

    Column {
        id: column
        x: Style.gapL; y: Style.gapL
        width: root.width - 2 * x
        spacing: Style.gapM

        Label { id: heading; width: parent.width; font: Style.heading }
        Label { id: sentence; width: parent.width; visible: text !== ""; font: Style.action; color: Style.textSoft; lineHeight: 1.2; wrapMode: Text.Wrap }
    }
}
