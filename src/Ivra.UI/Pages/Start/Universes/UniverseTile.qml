import QtQuick
import Ivra.Framework.UI
import Ivra.UI

Tile {
    id: root
    required property UniverseTileViewModel viewModel
    readonly property bool hasTitle: viewModel.showTitle || viewModel.previewOrIcon.isEmpty

    name: hasTitle ? viewModel.name : ""
    nameLines: height < 140 || width > 240 ? 2 : 4 // what tells two names apart often stands at their end
    subname: hasTitle ? Res.FormatWithCount(viewModel.universeCount, "StartPage.UniverseCount", "StartPage.OneUniverse") : ""
    accessibleName: viewModel.name
    picture: viewModel.previewOrIcon
    icon: viewModel.universeCount > 0 ? "folder_open" : "layers"
    command: viewModel.mainCommand
    Component.onCompleted: viewModel.OnShown()
    Keys.forwardTo: [menu]

    ContextMenu { id: menu; button: root; onRequested: show(root.viewModel.MenuEntries()) }
}
