import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property RenameProjectDialogViewModel viewModel

    title: Res.Get("StartPage.RenameProjectDialog.Title")

    TextField {
        width: parent.width
        overPaper: true
        editing: true
        accessibleName: Res.Get("RenameDialog.Name")
        text: root.viewModel.initialName
        onEdited: root.viewModel.Edit(text)
        onAccepted: root.viewModel.Rename()
        Component.onCompleted: selectAll()
    }

    buttons: [
        TextButton { overPaper: true; text: Res.Get("Cancel"); onClicked: root.viewModel.Dismiss() },
        TextButton {
            overPaper: true
            kind: TextButton.Primary
            enabled: root.viewModel.canRename
            text: Res.Get("Start.ProjectInfoViewModel.Rename")
            onClicked: root.viewModel.Rename()
        }
    ]
}
