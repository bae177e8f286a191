import QtQuick
import Ivra.Framework.UI
import Ivra.UI

ItemView {
    id: root
    required property PlaceholderViewModel viewModel

    objectName: viewModel.hasFailed ? "errorView" : "preparingView"
    isInitialized: true
    color: picture.hasPicture ? "transparent" : Style.paperWash

    ImageEx {
        id: picture

        anchors.fill: parent
        radius: root.cornerRadius
        source: root.viewModel.picture
    }
    Progress {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: Style.gapM }
        width: Math.min(200, root.width / 2)
        visible: picture.hasPicture
        overPaper: true
        value: root.viewModel.progress
    }
    Column {
        visible: !picture.hasPicture
        anchors.centerIn: parent
        width: Math.max(200, root.width - 2 * Style.gapL)
        scale: Math.min(1, (root.width - Style.gapM) / width, (root.height - Style.gapM) / height)
        spacing: Style.gapM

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
            wrapMode: Text.Wrap
            maximumLineCount: 2
            text: root.viewModel.action
            color: Style.ink
        }
        Progress {
            objectName: "progress"
            anchors.horizontalCenter: parent.horizontalCenter
            width: 200
            visible: !root.viewModel.hasFailed
            overPaper: true
            value: root.viewModel.progress
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: text !== ""
            text: root.viewModel.progressString
            font: Style.label
            color: Style.legible(root.viewModel.accentColor, Style.paperWash, 4.6)
        }
        Label {
            width: parent.width
            visible: text !== ""
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            maximumLineCount: 6
            text: root.viewModel.details
            font: Style.caption
            color: Style.inkSoft
        }
    }
}
