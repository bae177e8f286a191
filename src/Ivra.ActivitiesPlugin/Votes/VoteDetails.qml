pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.ActivitiesPlugin

// Who has voted for a choice, or why it has no picture. It lies on the tiles, and leaves the board's own buttons free.
Card {
    id: root
    property VoteChoiceViewModel choice: null
    readonly property bool hasFailed: choice !== null && choice.errorMessage !== ""

    function toggle(other: VoteChoiceViewModel) {
        choice = choice === other ? null : other
        names.place = 0
    }

    anchors.centerIn: parent
    width: 340
    height: parent.height
    visible: choice !== null || closing.running
    opacity: choice !== null ? 1 : 0
    onChoiceChanged: if (choice === null) closing.restart()
    radius: Style.radiusControl
    color: Style.panelDeep
    border.color: Style.line
    elevation: Style.raised

    PressArea { anchors.fill: parent } // a tap beside the names reaches no tile
    Timer { id: closing; interval: 500 } // nor does the second of a double tap on the ✕: a tile's own lies below

    Label {
        id: heading
        anchors { left: parent.left; leftMargin: Style.gapM; right: close.left; verticalCenter: close.verticalCenter }
        text: Res.Get(root.hasFailed ? "VotesActivity.ShowError" : "VotesActivity.Voters")
        font: Style.label
        color: Style.textSoft
    }
    ChromeButton {
        id: close
        objectName: "closeDetails"
        anchors.right: parent.right
        icon: "close"
        hasBackground: false
        inverse: true
        accessibleName: Res.Get("Activity.CloseDetails")
        onClicked: root.choice = null
    }
    Label {
        anchors { fill: names }
        visible: root.hasFailed
        text: root.hasFailed ? root.choice.errorMessage : ""
        wrapMode: Text.Wrap
        font: Style.label
    }
    ScrollList {
        id: names
        property real place: 0
        anchors { fill: parent; topMargin: close.height; leftMargin: Style.gapM; rightMargin: Style.gapS; bottomMargin: Style.gapS }
        visible: !root.hasFailed
        onMovementEnded: place = contentY
        onCountChanged: contentY = Math.max(0, Math.min(place, contentHeight - height)) // each vote brings a new list
        model: root.choice && !root.hasFailed ? root.choice.voters : []
        delegate: Label {
            required property string modelData
            width: names.width
            height: 30
            maximumLineCount: 1
            text: modelData
            font: Style.label
        }
    }
}
