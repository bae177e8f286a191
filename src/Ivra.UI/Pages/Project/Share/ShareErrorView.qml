import QtQuick
import Ivra.Framework.UI
import Ivra.UI

ScrollArea {
    id: root
    required property ShareErrorViewModel viewModel

    overPaper: true
    contentHeight: column.y + column.height

    Column {
        id: column
        y: Math.max(0, (root.height - height) / 2)
        width: root.width
        spacing: Style.gapM

        Notice { width: parent.width; overPaper: true; isError: true; text: root.viewModel.message }
        TextButton {
            objectName: "detailsToggle"
            anchors.horizontalCenter: parent.horizontalCenter
            visible: root.viewModel.details !== ""
            overPaper: true
            kind: TextButton.Quiet
            icon: root.viewModel.showDetails ? "expand_less" : "expand_more"
            text: Res.Get(root.viewModel.showDetails ? "ProjectPage.ShareFlyout.Error.LessDetails" : "ProjectPage.ShareFlyout.Error.MoreDetails")
            onClicked: root.viewModel.showDetails = !root.viewModel.showDetails
        }
        Label {
            objectName: "details"
            width: parent.width
            visible: root.viewModel.showDetails
            text: root.viewModel.details
            font: Style.caption
            color: Style.inkSoft
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
        }
    }
}
