import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.UI.Editor

// An item's own picture, and what can be done with it.
EditorSection {
    id: root
    required property ItemCustomPreviewEditorViewModel item

    title: Res.Get("Editor.PreviewThumbnail")

    TextButton {
        visible: !root.item.hasCustomPreview
        overPaper: root.overPaper
        icon: "image"
        text: Res.Get("Editor.SelectImageFile")
        command: root.item.pickCustomPreviewFileCommand
    }
    Row {
        visible: root.item.hasCustomPreview
        spacing: Style.gapS

        Picture { objectName: "thumbnail"; width: 140; height: 140; source: root.item.customPreview; stretch: root.item.customPreviewAutoLook ? ImageEx.UniformToFill : ImageEx.Uniform }
        RoundButton { overPaper: root.overPaper; diameter: Style.touch; icon: "image"; accessibleName: Res.Get("Editor.SelectNewImageFile"); command: root.item.pickCustomPreviewFileCommand }
        RoundButton { overPaper: root.overPaper; diameter: Style.touch; icon: "open_in_new"; accessibleName: Res.Get("Editor.OpenExternal"); command: root.item.openCustomPreviewFileCommand }
        RoundButton { overPaper: root.overPaper; diameter: Style.touch; icon: "delete"; accessibleName: Res.Get("Editor.DeleteImage"); command: root.item.deleteCustomPreviewFileCommand }
    }
    CheckBox {
        x: -markInset
        visible: root.item.hasCustomPreview
        width: parent.width
        overPaper: root.overPaper
        text: Res.Get("Editor.AutomaticSizeAndGradient")
        checked: root.item.customPreviewAutoLook
        command: root.item.toggleCustomPreviewAutoLookCommand
    }
}
