pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.NdiPlugin

ItemView {
    id: root
    required property NDIFinderViewModel viewModel

    isInitialized: true
    color: viewModel.theme.darkColor

    Label {
        id: title
        anchors { left: parent.left; right: parent.right; top: parent.top; margins: Style.gapL }
        font: Style.heading
        text: root.viewModel.name
    }
    ScrollGrid {
        anchors { top: title.bottom; bottom: parent.bottom; horizontalCenter: parent.horizontalCenter; margins: Style.gapM }
        width: Math.floor(Math.min(root.viewModel.maxWidth, root.width - Style.gapM) / cellWidth) * cellWidth
        cellWidth: 150
        cellHeight: 150
        model: root.viewModel.sources
        delegate: Item {
            id: cell
            required property var modelData
            required property int index
            width: 150; height: 150

            Tile {
                anchors.centerIn: parent
                theme: root.viewModel.theme
                picture: "qrc:/Ivra/NdiPlugin/Assets/img/NDI.svg"
                name: cell.modelData.name
                subname: cell.modelData.subname
                command: root.viewModel.showCommand
                commandParameter: cell
            }
        }
    }
    Notice {
        anchors.centerIn: parent
        width: parent.width - 2 * Style.gapL
        visible: root.viewModel.sources.length === 0
        icon: "settings_input_antenna"
        isError: root.viewModel.errorMessage !== ""
        text: root.viewModel.errorMessage || Res.Get("Ndi.Finder.NoStreams")
    }
}
