import QtQuick
import Ivra.Framework.UI

BoardButton {
    id: root
    required property QuizzLook colors
    property bool isPrimary: false
    property bool isIconLast: false
    property bool isCompact: false // only its icon
    property alias icon: glyph.name
    property alias text: caption.text
    readonly property color foreground: isPrimary ? colors.accentText : colors.text

    implicitWidth: isCompact ? implicitHeight : Math.max(144, content.width + 2 * Style.gapL)
    implicitHeight: Style.control
    radius: height / 2
    acceptsPen: true
    overPaper: !colors.dark
    fill: isPrimary ? colors.accent : colors.card
    accessibleName: text

    Row {
        id: content
        anchors.centerIn: parent
        spacing: Style.gapS
        layoutDirection: root.isIconLast ? Qt.RightToLeft : Qt.LeftToRight
        Icon { id: glyph; anchors.verticalCenter: parent.verticalCenter; color: root.foreground }
        Label { id: caption; visible: !root.isCompact; anchors.verticalCenter: parent.verticalCenter; color: root.foreground }
    }
}
