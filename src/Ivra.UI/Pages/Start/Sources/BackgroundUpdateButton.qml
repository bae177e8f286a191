import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// How the local copy of a cloud's library stands, and the way to update it.
RoundButton {
    id: root
    required property BackgroundUpdatableSourceViewModel viewModel

    objectName: "cloudSourceUpdateButton"
    icon: viewModel.backgroundUpdateStatusGlyph
    accessibleName: viewModel.loadingInfo
    onClicked: details.toggle()

    Flyout {
        id: details
        x: root.width - width
        padding: Style.gapL
        contentWidth: 360
        contentHeight: lines.height

        Column {
            id: lines
            width: details.contentWidth
            spacing: Style.gapM

            Label { width: parent.width; text: root.viewModel.loadingInfo; font: Style.action; wrapMode: Text.Wrap }
            Progress { width: parent.width; visible: root.viewModel.isUpdating; value: root.viewModel.loadingProgress }
            Label { width: parent.width; visible: text !== ""; text: root.viewModel.loadingDetails; font: Style.caption; color: Style.textSoft; wrapMode: Text.Wrap }
            Label {
                width: parent.width
                visible: root.viewModel.lastBackgroundUpdateDateLabel !== ""
                text: Res.Format("StartPage.LastBackgroundUpdateSuccess", [root.viewModel.lastBackgroundUpdateDateLabel])
                font: Style.caption
                color: Style.textSoft
            }
            TextButton { anchors.right: parent.right; kind: TextButton.Primary; text: Res.Get("Source.Refresh"); command: root.viewModel.refreshSourceCommand }
        }
    }
}
