import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property QuitDialogViewModel viewModel

    title: Res.Get("ProjectPage.QuitDialog.Title")
    focus: true
    Keys.onReturnPressed: viewModel.ChoosePrimary()
    Keys.onEnterPressed: viewModel.ChoosePrimary()

    Label { objectName: "contentMessage"; width: parent.width; visible: text !== ""; text: root.viewModel.content; color: Style.ink; wrapMode: Text.Wrap }
    Label { width: parent.width; text: Res.Get("ProjectPage.QuitDialog.Text"); color: Style.inkSoft; wrapMode: Text.Wrap }
    Row {
        objectName: "warning"
        width: parent.width
        visible: root.viewModel.warningMessage !== ""
        spacing: Style.gapM
        Icon { name: "warning_amber"; color: Style.warning }
        Label { width: parent.width - x; text: root.viewModel.warningMessage; color: Style.warning; wrapMode: Text.Wrap }
    }

    buttons: [
        TextButton { overPaper: true; text: Res.Get("Cancel"); onClicked: root.viewModel.Dismiss() },
        TextButton { overPaper: true; text: Res.Get("ProjectPage.QuitDialog.NoSave"); onClicked: root.viewModel.ChooseSecondary() },
        TextButton { overPaper: true; kind: TextButton.Primary; text: Res.Get("Save"); onClicked: root.viewModel.ChoosePrimary() }
    ]
}
