pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// The program's first screen.
FocusScope {
    id: root
    required property StartPageViewModel viewModel
    readonly property real band: height / 6
    readonly property int margin: width >= 1080 ? Style.gapPage : Style.gapL

    focus: true
    Keys.onPressed: event => {
        event.accepted = true
        if (event.key === Qt.Key_PageDown) viewModel.MoveToSource(1)
        else if (event.key === Qt.Key_PageUp) viewModel.MoveToSource(-1)
        else if (event.key === Qt.Key_F5) viewModel.settingsCommand.Execute()
        else event.accepted = false
    }

    SourcesPanel {
        id: side
        visible: root.viewModel.showSourcesPanel
        width: visible ? 300 : 0
        height: parent.height
        page: root.viewModel
        band: root.band
    }
    ViewHost {
        id: viewer
        anchors { fill: parent; leftMargin: side.width }
        clip: true
        content: root.viewModel.viewer
    }
    Timer { interval: 1; running: viewer.failure !== ""; onTriggered: root.viewModel.OnViewerFailed() }
    Item {
        anchors { fill: parent; leftMargin: side.width + root.margin; rightMargin: root.margin }

        Row {
            x: -Style.gapM; y: (root.band - height) / 2
            transformOrigin: Item.Left
            scale: Math.min(1, (buttons.x - x) / width) // French words are longer.
            spacing: Style.gapM

            Tab {
                visible: !root.viewModel.newPanelDisabled && text !== ""
                text: root.viewModel.newPanelHeader
                font: Style.display
                selected: !root.viewModel.isOpenAction
                onClicked: root.viewModel.ChooseAction(false)
            }
            Tab {
                visible: !root.viewModel.openPanelDisabled
                text: Res.Get("StartPage.Open")
                font: Style.display
                selected: root.viewModel.isOpenAction
                onClicked: root.viewModel.ChooseAction(true)
            }
        }
        Row {
            id: buttons
            anchors { right: parent.right; rightMargin: Math.max(0, Style.touch + Style.gapS - root.margin) } // beside the window's own
            y: (root.band - height) / 2
            spacing: Style.gapM

            RoundButton {
                objectName: "moreActionsButton"
                visible: root.viewModel.hasViewer
                icon: "more_horiz"
                accessibleName: Res.Get("Menu.More.Label")
                onClicked: viewers.show(root.viewModel.ViewerEntries())

                CommandMenu { id: viewers }
            }
            RoundButton {
                objectName: "refreshButton"
                visible: !cloud.view
                icon: "refresh"
                accessibleName: Res.Get("Source.Refresh")
                command: root.viewModel.selectedSource.refreshSourceCommand
            }
            ViewHost { id: cloud; visible: view; width: Style.control; height: Style.control; content: root.viewModel.updateButton }
        }
        Item {
            anchors { fill: parent; topMargin: root.band }

            ViewHost { anchors.fill: parent; initialProperties: ({ page: root.viewModel }); content: root.viewModel.panel }
            ViewHost { anchors.fill: parent; content: root.viewModel.status }
            StandbyControl { viewModel: root.viewModel.standby }
        }
    }
    // A kiosk shows no way to its settings. Staff hold this corner.
    PressArea {
        objectName: "settingsShortcut"
        anchors.bottom: parent.bottom
        visible: !root.viewModel.showSourcesPanel
        width: Style.gapPage; height: Style.gapPage
        isLongPressEnabled: true
        onLongPress: root.viewModel.ForceShowSources()
    }
}
