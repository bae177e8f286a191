pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// What all steps share: a picture at the side, then a title, a text, the step's own content, and up to two buttons.
Item {
    id: root
    required property TutorialPageViewModel viewModel
    property string icon // without one, the program's mark
    property alias title: heading.text
    property alias text: paragraph.text
    default property alias mainContent: body.data
    readonly property real roomForContent: stage.height

    component ActionButton: TextButton {
        required property tutorialAction action

        visible: action.text !== ""
        overPaper: true
        kind: TextButton.Primary
        fill: action.color.a === 0 ? Style.accent : Style.legible(action.color, Style.text, 4.5)
        text: action.text
        command: action.command
    }

    TutorialPicture {
        id: picture
        x: Style.gapM; y: Style.gapM
        visible: root.width >= 900
        width: visible ? root.width * 0.4 : 0
        height: root.height - 2 * y
        icon: root.icon
    }
    Item {
        anchors { fill: parent; margins: Style.gapXL; leftMargin: picture.width + Style.gapXL + Style.gapM }
        NumberAnimation on opacity { from: 0; to: 1; duration: Style.slow }

        Item {
            id: stage
            anchors { fill: parent; bottomMargin: Style.control + Style.gapL }

            ScrollArea {
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width
                height: Math.min(body.height, parent.height)
                contentHeight: body.height
                overPaper: true

                Column {
                    id: body
                    width: stage.width
                    spacing: Style.gapL

                    Label { id: heading; width: parent.width; visible: text !== ""; font: root.height >= 640 ? Style.display : Style.title; color: Style.ink; wrapMode: Text.Wrap }
                    Label { id: paragraph; width: parent.width; visible: text !== ""; color: Style.inkSoft; lineHeight: 1.25; wrapMode: Text.Wrap }
                }
            }
        }
        Row {
            anchors { right: parent.right; bottom: parent.bottom }
            spacing: Style.gapM

            ActionButton { objectName: "leftAction"; action: root.viewModel.leftAction }
            ActionButton { objectName: "rightAction"; action: root.viewModel.rightAction }
        }
    }
}
