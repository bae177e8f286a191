import QtQuick
import Ivra.Framework.UI
import Ivra.UI

Rectangle {
    id: root

    required property PlaceholderViewModel viewModel
    property real cornerRadius

    objectName: viewModel.hasFailed ? "errorView" : "preparingView"
    radius: cornerRadius
    color: Style.paperWash

    Column {
        anchors.centerIn: parent
        width: Math.max(200, root.width - 2 * Style.gapL)
        scale: Math.min(1, (root.width - Style.gapM) / width, (root.height - Style.gapM) / height)
        spacing: Style.gapS

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: root.viewModel.hasFailed
            name: "error_outline"
            size: Style.iconLarge
            color: Style.danger
        }
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: root.viewModel.name
            color: Style.ink
        }
        Label {
            width: parent.width
            visible: root.viewModel.hasFailed
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            maximumLineCount: 4
            text: root.viewModel.errorDescription || Res.Get("Board.CannotShow")
            font: Style.caption
            color: Style.inkSoft
        }
        Progress {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 160
            visible: !root.viewModel.hasFailed
            overPaper: true
        }
    }
}
