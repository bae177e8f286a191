import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// A tile with the answer's picture. One that can't be shown leaves the answer usable, by its name.
BoardButton {
    id: root
    required property QuizzAnswerViewModel answer
    required property QuizzLook colors
    readonly property bool showsChecked: answer.isChecked && checked.hasPicture
    readonly property bool hasFailed: plain.source.isEmpty || plain.openingState === ImageEx.Error

    acceptsPen: true
    overPaper: !colors.dark
    radius: Style.radiusControl
    fill: colors.card
    accessibleName: answer.name
    Accessible.role: Accessible.CheckBox
    Accessible.checkable: true
    Accessible.checked: answer.isChecked
    onClicked: answer.Check()

    Picture { id: plain; anchors.fill: parent; visible: !root.showsChecked; isCached: false; radius: root.radius; source: root.answer.visual }
    Picture { id: checked; anchors.fill: parent; visible: root.showsChecked; isCached: false; radius: root.radius; source: root.answer.visualChecked }
    Label { id: measure; visible: false; width: caption.width; text: caption.text; font: caption.font; wrapMode: Text.Wrap }
    Rectangle {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        visible: caption.text !== ""
        height: plain.hasPicture ? caption.height + 16 : parent.height
        radius: root.radius
        color: plain.hasPicture ? Style.alpha(root.colors.ground, 0.86) : "transparent"
        Label {
            id: caption
            anchors { left: parent.left; right: parent.right; margins: 12; verticalCenter: parent.verticalCenter }
            height: Math.min(measure.implicitHeight, root.height * (plain.hasPicture ? 0.5 : 0.9))
            horizontalAlignment: Text.AlignHCenter
            verticalAlignment: Text.AlignVCenter
            text: root.hasFailed ? root.answer.name : root.answer.label
            font: Style.action
            fontSizeMode: Text.Fit
            minimumPixelSize: 6
            color: root.colors.text
            wrapMode: Text.Wrap
            elide: Text.ElideNone
        }
    }
    Rectangle {
        anchors.fill: parent
        visible: root.answer.isChecked
        radius: root.radius
        color: "transparent"
        border { width: 5; color: root.colors.accent }
        Rectangle { x: 10; y: 10; width: 40; height: 40; radius: 20; color: root.colors.accent }
        QuizzCheckMark { x: 14; y: 14; answer: root.answer; colors: root.colors; isRound: true }
    }
}
