pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI.Editor

// The bar of commands, and below it the tree, the designer surface and the properties.
Rectangle {
    id: root
    required property MainViewModel viewModel
    readonly property ItemCommands commands: viewModel.commands

    // Only from a field of this page: a dialog keeps the keyboard, and so does the tree.
    function commit() {
        const field = root.Window.activeFocusItem
        if (!(field as TextInput) && !(field as TextEdit)) return
        let item = field
        while (item && item !== root) item = item.parent
        if (item) root.forceActiveFocus()
    }

    color: Style.stage
    focus: true
    Keys.onPressed: event => {
        event.accepted = event.matches(StandardKey.Undo)
        if (event.accepted && commands.undoCommand.enabled) commands.undoCommand.Execute()
    }

    // Fields write their text when the keyboard leaves them, and a finger on a row or a button doesn't take it away.
    Connections {
        target: root.commands
        function onCommitRequested() { root.commit() }
    }

    RoundButton {
        id: back
        objectName: "back"
        x: Style.gapS; y: Style.gapS + 4
        icon: "arrow_back"
        accessibleName: Res.Get("Editor.Back")
        hasBackground: false
        onClicked: root.viewModel.OnBackRequested()
    }
    Label {
        anchors { left: back.right; leftMargin: Style.gapS; right: bar.left; rightMargin: Style.gapM; verticalCenter: back.verticalCenter }
        text: root.viewModel.name
        font: Style.heading
    }
    Row {
        id: bar
        anchors { right: parent.right; rightMargin: Style.control } // the window has a button of its own in that corner
        y: Style.gapS

        CommandButton {
            objectName: "add"
            enabled: root.commands.canAdd
            icon: "add"
            text: Res.Get("Editor.Add")
            onClicked: additions.show(root.commands.AddEntries())
            CommandMenu { id: additions }
        }
        CommandButton { icon: "open_in_new"; text: Res.Get("Editor.OpenExternal"); command: root.commands.openCommand }
        CommandButton { icon: "edit"; text: Res.Get("Editor.Rename"); command: root.commands.renameCommand }
        CommandButton { icon: "arrow_upward"; text: Res.Get("Editor.MoveUp"); command: root.commands.moveUpCommand }
        CommandButton { icon: "arrow_downward"; text: Res.Get("Editor.MoveDown"); command: root.commands.moveDownCommand }
        CommandButton { icon: "delete"; text: Res.Get("Editor.Delete"); command: root.commands.deleteCommand }
        CommandButton { icon: "refresh"; text: Res.Get("Editor.Refresh"); command: root.commands.refreshCommand }
        CommandButton { icon: "undo"; text: Res.Get("Editor.Undo"); command: root.commands.undoCommand }
    }

    Item {
        id: panes
        anchors { fill: parent; topMargin: 80; margins: Style.gapS }

        Repeater {
            model: root.viewModel.isLoaded ? 1 : 0

            Row {
                width: panes.width
                height: panes.height
                spacing: Style.gapS

                Pane {
                    id: treePane
                    width: Math.max(280, Math.min(400, panes.width * 0.24))
                    height: parent.height
                    overPaper: root.viewModel.isLight

                    ItemsTreeView {
                        anchors { fill: parent; margins: Style.gapS }
                        viewModel: root.viewModel.tree
                        overPaper: treePane.overPaper
                        Keys.onDeletePressed: if (root.commands.deleteCommand.enabled) root.commands.deleteCommand.Execute()
                    }
                }
                Item {
                    width: parent.width - treePane.width - sidePane.width - 2 * parent.spacing
                    height: parent.height

                    ItemSelectionView { id: way; width: parent.width; viewModel: root.viewModel.selection }
                    UniverseDesignerView {
                        anchors { fill: parent; topMargin: way.height + Style.gapS }
                        viewModel: root.viewModel.designer
                    }
                }
                Pane {
                    id: sidePane
                    property bool showsText: false

                    function show(text: bool) {
                        root.commit() // a hidden field would keep the keyboard, and what was typed
                        showsText = text
                    }

                    width: Math.max(336, Math.min(440, panes.width * 0.26))
                    height: parent.height
                    overPaper: root.viewModel.isLight

                    Row {
                        id: tabs
                        x: Style.gapS
                        Tab { overPaper: sidePane.overPaper; text: Res.Get("Editor.Properties"); selected: !sidePane.showsText; onClicked: sidePane.show(false) }
                        Tab { overPaper: sidePane.overPaper; text: Res.Get("Editor.RawMetadata"); selected: sidePane.showsText; onClicked: sidePane.show(true) }
                    }
                    ItemPropertiesView {
                        anchors { fill: parent; topMargin: tabs.height }
                        visible: !sidePane.showsText
                        viewModel: root.viewModel.properties
                        overPaper: sidePane.overPaper
                    }
                    ItemMetadataTextView {
                        anchors { fill: parent; topMargin: tabs.height + Style.gapS; margins: Style.gapM }
                        visible: sidePane.showsText
                        viewModel: root.viewModel.metadataText
                        overPaper: sidePane.overPaper
                    }
                }
            }
        }
        Notice {
            anchors.centerIn: parent
            visible: !root.viewModel.isLoaded
            isError: root.viewModel.hasFailed
            icon: root.viewModel.hasFailed ? "error_outline" : "hourglass_empty"
            text: Res.Get(root.viewModel.hasFailed ? "Editor.CannotRead" : "Editor.Reading")
        }
    }
}
