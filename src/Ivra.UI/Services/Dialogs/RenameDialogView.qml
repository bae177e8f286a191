import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property RenameDialog viewModel

    // A finger on a button leaves the keyboard where it is.
    function commit() { viewModel.input = field.text }

    title: Res.Get("RenameDialog.Title")

    TextField {
        id: field
        width: parent.width
        overPaper: true
        editing: true
        accessibleName: Res.Get("RenameDialog.Name")
        text: root.viewModel.input
        onEditingFinished: root.commit()
        onAccepted: { root.commit(); root.viewModel.ChoosePrimary() }
        Component.onCompleted: selectAll()
    }
    Column {
        width: parent.width
        visible: root.viewModel.waitUsb
        spacing: Style.gapS
        Label { width: parent.width; text: Res.Get("RenameDialog.WaitUsb"); color: Style.inkSoft; wrapMode: Text.Wrap }
        Progress { width: parent.width; overPaper: true }
    }

    buttons: [
        TextButton { overPaper: true; text: Res.Get("Cancel"); onClicked: root.viewModel.Dismiss() },
        TextButton {
            overPaper: true
            enabled: !root.viewModel.waitUsb
            text: Res.Get("RenameDialog.SaveToUsb")
            onClicked: { root.commit(); root.viewModel.ChooseSecondary() }
        },
        TextButton {
            overPaper: true
            kind: TextButton.Primary
            text: Res.Get("RenameDialog.Save")
            onClicked: { root.commit(); root.viewModel.ChoosePrimary() }
        }
    ]
}
