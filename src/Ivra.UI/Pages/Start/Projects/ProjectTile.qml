import QtQuick
import Ivra.Framework.UI
import Ivra.UI

Tile {
    id: root
    required property ProjectInfoViewModel viewModel

    name: viewModel.name
    nameLines: 3
    subname: viewModel.lastWriteText
    picture: viewModel.thumbnail
    showsWholePicture: true
    icon: viewModel.loadingThumbnail ? "" : viewModel.isUnreadable ? "error_outline" : "dashboard"
    theme: viewModel.tileTheme
    fill: viewModel.loadingThumbnail ? Style.wash : Style.legible(viewModel.tileTheme.darkDarkColor, Style.text, 7)
    command: viewModel.enterSessionCommand
    Component.onCompleted: viewModel.OnShown()
    Keys.forwardTo: [menu]

    ContextMenu { id: menu; button: root; onRequested: show(root.viewModel.MenuEntries()) }
}
