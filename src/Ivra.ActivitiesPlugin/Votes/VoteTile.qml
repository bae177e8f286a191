pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.ActivitiesPlugin

// What people vote on. A tap shows the item, and holding the tile draws its picture anew.
BoardButton {
    id: root
    required property VoteChoiceViewModel choice
    readonly property bool hasFailed: choice.errorMessage !== ""
    property bool wasHeld: false
    signal detailsWanted // who has voted, or what went wrong

    width: 140
    height: 130
    radius: Style.radiusItem
    fill: Style.wash
    accessibleName: choice.name || Res.Get("VotesActivity.ShowItem")
    isLongPressEnabled: true
    longPressDurationMs: 800
    onLongPress: { // again and again, until the finger lifts
        if (!wasHeld) choice.refreshThumbnailCommand.Execute()
        wasHeld = true
    }
    onPressedChanged: if (pressed) wasHeld = false
    onClicked: if (!wasHeld && !choice.isUpdatingResource && !hasFailed) choice.showInstanceCommand.Execute(root)

    Plate { anchors.fill: parent; radius: root.radius; rimColor: Style.line }
    Picture {
        id: picture
        anchors { fill: parent; margins: Style.gapXS; rightMargin: 52; bottomMargin: 30 } // beside it, the buttons
        stretch: ImageEx.Uniform
        radius: Style.gapXS
        source: root.choice.thumbnail
        opacity: root.hasFailed || root.choice.isUpdatingResource ? 0.4 : 1
    }
    Label {
        id: title
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Style.gapS; bottomMargin: Style.gapXS }
        horizontalAlignment: Text.AlignHCenter
        maximumLineCount: 1
        text: root.choice.name
        font: Style.caption
    }
    Progress { anchors.centerIn: picture; width: 72; visible: root.choice.isUpdatingResource }

    Row {
        anchors.centerIn: picture
        visible: root.hasFailed && !root.choice.isUpdatingResource
        ChromeButton {
            icon: "error_outline"
            innerWidth: 36
            accessibleName: Res.Get("VotesActivity.ShowError")
            onClicked: root.detailsWanted()
        }
        ChromeButton {
            icon: "refresh"
            innerWidth: 36
            accessibleName: Res.Get("VotesActivity.Refresh")
            command: root.choice.refreshThumbnailCommand
        }
    }
    ChromeButton {
        anchors { right: parent.right; top: parent.top; margins: -6 }
        visible: root.choice.canDeleteChoice
        icon: "close"
        innerWidth: 26
        accessibleName: Res.Get("VotesActivity.RemoveChoice")
        command: root.choice.removeChoiceCommand
    }
    BoardButton {
        objectName: "votes"
        anchors { horizontalCenter: parent.right; horizontalCenterOffset: -26; bottom: picture.bottom }
        width: Math.max(height, count.implicitWidth + 2 * Style.gapS)
        height: 44
        radius: height / 2
        visible: root.choice.votesCount > 0 && !root.hasFailed && !root.choice.isUpdatingResource
        fill: Style.legible(root.choice.choiceColor, Style.text, 4.6)
        rimColor: Style.alpha(Style.text, 0.5)
        rimWidth: 1.5
        accessibleName: Res.Get("VotesActivity.Voters")
        onClicked: root.detailsWanted()

        Label { id: count; anchors.centerIn: parent; text: root.choice.votesCount; font: Style.heading }
    }
}
