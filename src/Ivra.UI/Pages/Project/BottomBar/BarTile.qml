import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.UI

ItemLink {
    id: root
    required property BarLinkViewModel modelData
    required property int index
    property bool isLifted: false // by a long press, to be carried to another place
    property real hand: 0 // the finger's place in the row
    property real grip: 0 // and on the tile, when it was lifted
    signal refused(string message)

    viewModel: modelData
    nameLines: hasPicture && subname === "" ? 3 : 2 // below the badge
    pressedScale: isLifted ? 1.06 : 0.96
    keepsTouch: isLifted
    longPressDurationMs: 500
    onLongPress: isLifted = true
    onPressedChanged: () => { if (!pressed) Qt.callLater(() => { isLifted = pressed }) } // after the click
    transform: Translate { x: root.isLifted ? root.hand - root.grip - root.x : 0 }
    badgeInset: remove.visible ? remove.width - Style.gapS : 0
    command: isLifted ? null : modelData.showCommand
    commandParameter: root
    Component.onCompleted: modelData.OnLoaded()

    Connections {
        target: root.modelData
        function onRemovalRefused(warningMessage) { root.refused(warningMessage) }
    }
    ChromeButton {
        id: remove
        anchors { top: parent.top; right: parent.right }
        z: 2
        visible: command !== null
        acceptsPen: true
        holdsPress: false
        innerWidth: 28
        buttonTheme: Style.theme
        icon: "close"
        accessibleName: Res.Format("ProjectPage.BottomBar.Remove", [root.name])
        command: root.modelData.removeCommand
        commandParameter: remove
    }
}
