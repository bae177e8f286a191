import QtQuick
import Ivra.Framework.UI
import Ivra.UI.Editor

DialogFrame {
    id: root
    required property NameDialogViewModel viewModel

    title: viewModel.title

    TextField {
        objectName: "name"
        width: parent.width
        overPaper: true
        editing: true
        accessibleName: Res.Get("Editor.NameDialog.Name")
        placeholder: accessibleName
        error: root.viewModel.errorMessage
        onEdited: root.viewModel.Edit(text)
        onAccepted: if (root.viewModel.okCommand.enabled) root.viewModel.okCommand.Execute()
        Component.onCompleted: {
            text = root.viewModel.desiredNewName
            selectAll()
        }
    }

    buttons: [
        TextButton { overPaper: true; text: Res.Get("Editor.Cancel"); onClicked: root.viewModel.Dismiss() },
        TextButton { overPaper: true; kind: TextButton.Primary; text: Res.Get("Editor.Ok"); command: root.viewModel.okCommand }
    ]
}
