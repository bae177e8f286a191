import QtQuick
import Ivra.Framework.UI
import Ivra.UI

Item {
    id: root
    required property SourceViewModel viewModel

    Column {
        anchors { centerIn: parent; verticalCenterOffset: -Style.gapPage }
        width: Math.min(584, root.width)
        spacing: Style.gapL

        Notice { width: parent.width; isError: true; text: Res.Get("Start.SourceViewModel.ErrorTitle"); advice: root.viewModel.loadingErrorInfo }
        Label {
            objectName: "errorDetails"
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: Res.Format("Start.SourceViewModel.ErrorDetails", [root.viewModel.loadingErrorDetails])
            font: Style.caption
            color: Style.textSoft
            wrapMode: Text.Wrap
            maximumLineCount: 6
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: Style.gapM

            TextButton { text: Res.Get("Copy"); command: root.viewModel.copyErrorDetailsCommand }
            TextButton { kind: TextButton.Primary; text: Res.Get("Source.Refresh"); command: root.viewModel.refreshSourceCommand }
        }
    }
}
