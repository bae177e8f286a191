import QtQuick
import Ivra.Framework.UI

// One of several views of the same place, marked by a lit line.
Pressable {
    id: root
    property alias icon: glyph.name
    property alias text: caption.text
    property alias font: caption.font
    property bool selected: false
    readonly property color foreground: overPaper ? (selected ? Style.ink : Style.inkSoft)
                                      : selected ? Style.text : font.pixelSize >= Style.title.pixelSize ? Style.alpha(Style.text, 0.5) : Style.textSoft

    implicitWidth: Math.max(Style.touch, content.width + 2 * Style.gapM)
    implicitHeight: Math.max(Style.touch, content.height + Style.gapM)
    accessibleName: text || glyph.meaning
    Accessible.role: Accessible.PageTab
    Accessible.selected: selected

    Row {
        id: content
        anchors.centerIn: parent
        spacing: Style.gapS
        Icon { id: glyph; visible: name !== ""; color: root.foreground; anchors.verticalCenter: parent.verticalCenter }
        Label { id: caption; visible: text !== ""; font: Style.label; color: root.foreground; anchors.verticalCenter: parent.verticalCenter }
    }
    Plate {
        anchors { bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
        width: root.selected ? Math.max(32, content.width) : 0
        height: root.height > Style.row ? 4 : 3
        radius: height / 2
        color: root.overPaper ? Style.accent : Style.glow
        Behavior on width { NumberAnimation { duration: Style.normal; easing.type: Style.easing } }
    }
}
