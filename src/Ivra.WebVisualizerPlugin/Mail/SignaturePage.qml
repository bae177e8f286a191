pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.WebVisualizerPlugin

ScrollArea {
    id: root
    required property SignatureViewModel viewModel

    overPaper: true
    contentHeight: column.height

    Column {
        id: column
        width: root.width - Style.gapM
        spacing: Style.gapM

        Repeater {
            model: root.viewModel.items

            LabelledTextField {
                required property SignatureItemViewModel modelData
                width: column.width
                overPaper: true
                header: modelData.label
                placeholder: modelData.placeholder
                multiline: modelData.isMultiline
                error: modelData.errorMessage
                text: modelData.value
                onEdited: text => modelData.Type(text)
            }
        }
        TextButton {
            anchors.right: parent.right
            overPaper: true
            kind: TextButton.Primary
            text: Res.Get("ExportTarget.WebShare.Back")
            onClicked: root.viewModel.GoBack()
        }
    }
}
