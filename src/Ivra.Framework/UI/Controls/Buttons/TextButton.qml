import QtQuick
import Ivra.Framework.UI

// One Primary button to a view; Quiet for side roads; Danger for what cannot be undone.
Pressable {
    id: root
    enum Kind { Normal, Primary, Quiet, Danger }
    property int kind: TextButton.Normal
    property alias text: caption.text
    property alias icon: glyph.name
    readonly property bool solid: kind === TextButton.Primary || kind === TextButton.Danger
    readonly property color foreground: solid || !overPaper ? Style.text
                                      : kind === TextButton.Quiet ? Style.accent : Style.ink

    implicitWidth: Math.max(kind === TextButton.Quiet ? Style.touch : 144, content.width + 2 * (kind === TextButton.Quiet ? Style.gapM : Style.gapL))
    implicitHeight: Style.control
    radius: height / 2
    accessibleName: text
    fill: kind === TextButton.Primary ? Style.accent
        : kind === TextButton.Danger ? Style.danger
        : kind === TextButton.Quiet ? "transparent"
        : overPaper ? Style.mix(Style.paperWash, Style.ink, 0.05) : Style.wash

    Row {
        id: content
        anchors.centerIn: parent
        spacing: root.kind === TextButton.Quiet ? Style.gapM : Style.gapS
        Icon { id: glyph; visible: name !== ""; color: root.foreground; anchors.verticalCenter: parent.verticalCenter }
        Label { id: caption; font: Style.action; color: root.foreground; anchors.verticalCenter: parent.verticalCenter }
    }
}
