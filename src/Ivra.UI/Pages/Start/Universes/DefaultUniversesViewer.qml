import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// What a new project can begin with: nothing, or a universe.
Item {
    id: root
    required property StartPageViewModel page
    required property SourceViewModel viewModel
    readonly property UniverseListViewModel universes: viewModel.universes

    Row {
        id: category
        visible: root.universes.isBackEnabled
        height: visible ? Style.control + Style.gapL : 0
        spacing: Style.gapM

        RoundButton { id: back; icon: "arrow_back"; accessibleName: Res.Get("StartPage.Back"); command: root.universes.backCommand }
        Label { width: root.width - x; anchors.verticalCenter: back.verticalCenter; text: root.universes.categoryTitle; font: Style.title }
    }
    TileGrid {
        id: grid
        anchors { fill: parent; topMargin: category.height; rightMargin: root.page.sourcesDisabled ? 0 : -Style.gapL }
        rows: root.universes.tiles
        tileView: Qt.resolvedUrl("UniverseTile.qml")
        isCentred: root.page.sourcesDisabled
        topMargin: beginnings.visible ? beginnings.height : 0

        Column {
            id: beginnings
            parent: grid.contentItem // it scrolls with the tiles
            y: grid.originY - height
            visible: !root.universes.isBackEnabled
            width: grid.width
            bottomPadding: actions.width > 0 ? Style.gapXL : 0
            spacing: Style.gapPage

            Row {
                id: actions
                readonly property int others: root.viewModel.canCreateUniverse + root.viewModel.showDemoContentMessage
                readonly property real unit: Math.min(288, (root.width + spacing) / (2 + others) - spacing)

                x: grid.isCentred ? (grid.width - width) / 2 : 0
                spacing: Style.gapS

                Tile {
                    objectName: "emptyButton"
                    visible: !root.page.emptyUniverseDisabled
                    width: 2 * actions.unit + Style.gapS; height: 208
                    icon: "add_circle"
                    name: root.page.defaultEmptyUniverseName
                    fill: Style.accent
                    command: root.viewModel.newEmptyProjectCommand

                    ImageEx {
                        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
                        visible: parent.width > 500
                        width: 300; height: 200
                        isCached: false
                        source: Style.boardTexture
                    }
                }
                Tile {
                    visible: root.viewModel.canCreateUniverse
                    width: actions.unit; height: 208
                    icon: "library_add"
                    name: Res.Get("StartPage.NewUniverse")
                    command: root.viewModel.editNewUniverseCommand
                }
                Tile {
                    visible: root.viewModel.showDemoContentMessage
                    width: actions.unit; height: 208
                    icon: "auto_stories"
                    name: Res.Get("StartPage.InstallDemo")
                    command: root.viewModel.installDemoContentCommand
                }
            }
            Column {
                x: (root.width - width) / 2
                width: Math.min(root.width, 584)
                visible: root.viewModel.needsSignIn
                spacing: Style.gapM

                Notice { width: parent.width; icon: "lock"; text: Res.Get("Source.SignInNeeded"); advice: Res.Get("Source.SignInNeeded.Advice") }
                TextButton {
                    anchors.horizontalCenter: parent.horizontalCenter
                    kind: TextButton.Primary
                    text: Res.Get("Accounts.SignIn")
                    command: root.viewModel.refreshSourceCommand
                }
            }
            Notice {
                x: (root.width - width) / 2
                width: Math.min(root.width, 584)
                visible: root.universes.isEmpty && !root.viewModel.needsSignIn
                icon: "layers"
                text: Res.Get("StartPage.NoUniverses")
                advice: root.viewModel.whereUniversesGo
            }
        }
    }
}
