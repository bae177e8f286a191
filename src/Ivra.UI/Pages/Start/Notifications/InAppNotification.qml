import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// A banner low in the window. The page stays usable around it.
Item {
    id: root
    required property InAppNotificationViewModel viewModel

    Card {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: Style.gapXL * opacity }
        width: Math.min(720, root.width - 2 * Style.gapL)
        height: column.height + 2 * Style.gapL
        radius: Style.radiusDialog
        elevation: Style.floating
        NumberAnimation on opacity { from: 0; to: 1; duration: Style.slow; easing.type: Style.easing }

        InputShield { anchors.fill: parent }
        Icon { x: Style.gapL; y: Style.gapL; name: "campaign"; color: Style.accent }
        Column {
            id: column
            x: Style.gapL + Style.gapXL; y: Style.gapL
            width: parent.width - x - Style.gapL
            spacing: Style.gapM

            Label { width: parent.width; text: root.viewModel.message; color: Style.ink; wrapMode: Text.Wrap; maximumLineCount: 12 }
            Row {
                anchors.right: parent.right
                spacing: Style.gapM

                TextButton { overPaper: true; text: root.viewModel.cancelText; command: root.viewModel.cancelCommand }
                TextButton { overPaper: true; kind: TextButton.Primary; text: root.viewModel.okText; command: root.viewModel.okCommand }
            }
        }
    }
}
