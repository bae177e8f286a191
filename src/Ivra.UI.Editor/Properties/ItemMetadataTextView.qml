import QtQuick
import Ivra.Framework.UI
import Ivra.UI.Editor

TextBoxEx {
    id: root
    required property ItemMetadataTextViewModel viewModel
    property bool isTyped: false

    function show() { if (!isTyped) text = viewModel.metadataText }

    objectName: "metadataText"
    enabled: viewModel.isEditable
    acceptsReturn: true
    accessibleName: Res.Get("Editor.RawMetadata")
    placeholder: Res.Get("Editor.RawMetadata.Tip")
    onEdited: isTyped = true
    onEditingFinished: {
        if (!isTyped) return
        isTyped = false
        viewModel.Write(text)
    }
    Component.onCompleted: show()

    Connections {
        target: root.viewModel
        function onMetadataTextChanged() { root.show() }
    }
}
