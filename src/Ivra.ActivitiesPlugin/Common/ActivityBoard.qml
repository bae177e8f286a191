import QtQuick
import Ivra.Framework.UI
import Ivra.ActivitiesPlugin

// The frame of all activity boards: the name, what the presenter can do now, and whatever the audience has sent.
ItemView {
    id: root
    required property ActivityViewModelBase activity
    property bool isEmpty: true // nothing is there to be shown
    property string instructionIcon // stands between two sentences, for a button that the presenter has to find
    property bool hasName: true // false where the content has its own title
    default property alias content: room.data

    readonly property real magnification: width / canvas.width // of whatever lies in the room
    readonly property real buttons: Style.touch / magnification // what the board's own buttons take along the edges
    readonly property bool isRunning: activity.phase === ActivityViewModelBase.Started
    readonly property bool isPaused: activity.phase === ActivityViewModelBase.Stopped
    readonly property string standing: isPaused ? Res.Get("Activity.Paused")
        : activity.phase === ActivityViewModelBase.Disabled ? Res.Get("Activity.EarlierSession") : ""

    component Sentence: Label {
        width: 500
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
        visible: text !== ""
    }

    isInitialized: true
    color: Style.legible(activity.theme.darkDarkColor, Style.text, 9)

    Item {
        id: canvas
        width: 690
        height: width * root.height / Math.max(1, root.width)
        scale: root.magnification
        transformOrigin: Item.TopLeft

        BoardTextBox {
            id: title
            objectName: "activityName"
            x: Style.gapL; y: Style.gapS
            width: canvas.width - 2 * x - 2 * root.buttons
            height: Style.touch
            visible: root.hasName
            enableFocusByTouch: true
            accessibleName: Res.Get("Activity.Name")
            text: root.activity.activityName
            maxLength: 100
            font: Style.heading
            color: Style.text
            textAlignment: Text.AlignLeft
            verticalAlignment: Text.AlignVCenter
            onEdited: text => root.activity.Rename(text)
            onIsFocusedChanged: if (!isFocused) root.activity.EndRenaming()
        }
        Label {
            id: status
            anchors { horizontalCenter: parent.horizontalCenter; verticalCenter: parent.bottom; verticalCenterOffset: -0.6 * root.buttons }
            visible: text !== "" && !root.isEmpty
            text: root.standing
            font: Style.caption
            color: Style.textSoft
        }
        Item {
            id: room
            x: Style.gapL; y: Math.max(Style.touch, root.buttons) + 2 * Style.gapS
            width: canvas.width - 2 * x
            height: canvas.height - y - root.buttons - Style.gapS
        }

        Column {
            anchors.centerIn: room
            spacing: Style.gapM
            visible: root.activity.phase === ActivityViewModelBase.Created

            Sentence { text: Res.Get(root.activity.tag + ".Tutorial") }
            TextButton {
                anchors.horizontalCenter: parent.horizontalCenter
                kind: TextButton.Primary
                acceptsPen: false
                text: Res.Get("Activity.Start")
                command: root.activity.startActivityCommand
            }
            Sentence { visible: !root.activity.isSessionAlive; text: Res.Get("Activity.NoSession"); font: Style.caption; color: Style.textSoft }
        }
        Progress { anchors.centerIn: room; visible: root.activity.phase === ActivityViewModelBase.Starting }
        Column {
            anchors.centerIn: room
            spacing: Style.gapS
            visible: root.isEmpty && (root.isRunning || root.isPaused)

            Sentence { text: root.isPaused ? Res.Get("Activity.Paused") : Res.Get(root.activity.tag + (root.instructionIcon ? ".Ready1" : ".Ready")) }
            Icon {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: root.isRunning && root.instructionIcon !== ""
                name: root.instructionIcon
                size: Style.iconLarge
            }
            Sentence { visible: root.isRunning && root.instructionIcon !== ""; text: visible ? Res.Get(root.activity.tag + ".Ready2") : "" }
        }
        ActivityErrorView {
            anchors.fill: parent
            visible: root.activity.phase === ActivityViewModelBase.Error
            glyph: root.activity.errorGlyph
            label: root.activity.errorLabel
            panelColor: Style.legible(root.activity.theme.mediumDarkColor, Style.text, 7)
            Component.onCompleted: root.activity.KeepOutOfPictures(this)
        }
    }
}
