import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property QuestionDialogViewModel viewModel

    title: viewModel.title
    cardWidth: viewModel.secondaryText === "" ? 680 : 800
    focus: true
    Keys.onPressed: unread.restart()
    Keys.onReturnPressed: if (!unread.running) viewModel.ChooseDefault()
    Keys.onEnterPressed: if (!unread.running) viewModel.ChooseDefault()

    Timer { id: unread; running: true; interval: 500 } // by whoever is typing as it comes

    Row {
        width: parent.width
        spacing: Style.gapM

        Icon { id: sign; visible: root.viewModel.isFailure; name: "error_outline"; size: Style.iconLarge; color: Style.danger }
        Column {
            width: parent.width - x
            topPadding: sign.visible ? Style.gapS : 0
            spacing: Style.gapM
            Label { width: parent.width; text: root.viewModel.text; color: Style.ink; wrapMode: Text.Wrap }
            Label { width: parent.width; visible: text !== ""; text: root.viewModel.hint; color: Style.inkSoft; wrapMode: Text.Wrap }
        }
    }

    buttons: [
        TextButton {
            overPaper: true
            kind: root.viewModel.primaryText === "" && root.viewModel.secondaryText === "" ? TextButton.Primary : TextButton.Normal
            text: root.viewModel.closeText
            onClicked: root.viewModel.Dismiss()
        },
        TextButton {
            overPaper: true
            visible: text !== ""
            text: root.viewModel.secondaryText
            onClicked: root.viewModel.ChooseSecondary()
        },
        TextButton {
            overPaper: true
            visible: text !== ""
            kind: root.viewModel.isDestructive ? TextButton.Danger : TextButton.Primary
            text: root.viewModel.primaryText
            onClicked: root.viewModel.ChoosePrimary()
        }
    ]
}
