import QtQuick
import Ivra.Framework.UI
import Ivra.UI

Item {
    id: root
    required property ShareProgressViewModel viewModel

    Column {
        anchors.centerIn: parent
        width: Math.min(parent.width, 560)
        spacing: Style.gapL

        Label { width: parent.width; text: root.viewModel.message; color: Style.ink; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap }
        Progress { objectName: "shareProgress"; width: parent.width; overPaper: true; value: root.viewModel.currentValue }
        Label { width: parent.width; text: root.viewModel.details; color: Style.inkSoft; horizontalAlignment: Text.AlignHCenter; elide: Text.ElideMiddle }
    }
}
