import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property TextboxDialogViewModel viewModel

    title: viewModel.title

    Label { width: parent.width; visible: text !== ""; text: root.viewModel.label; color: Style.inkSoft; wrapMode: Text.Wrap }
    TextField {
        width: parent.width
        overPaper: true
        editing: true
        accessibleName: root.viewModel.label
        text: root.viewModel.value
        onEdited: root.viewModel.value = text
        onAccepted: root.viewModel.ChoosePrimary()
        Component.onCompleted: selectAll()
    }

    buttons: [
        TextButton { overPaper: true; text: Res.Get("Cancel"); onClicked: root.viewModel.Dismiss() },
        TextButton { overPaper: true; kind: TextButton.Primary; text: root.viewModel.primaryText; onClicked: root.viewModel.ChoosePrimary() }
    ]
}
