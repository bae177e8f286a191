pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.UI.Editor

Column {
    id: root
    required property RootItemEditorPropertiesViewModel viewModel
    property bool overPaper: false

    spacing: Style.gapL

    Label { width: parent.width; text: root.viewModel.name; font: Style.heading; color: root.overPaper ? Style.ink : Style.text }
    ItemPreviewView { width: parent.width; overPaper: root.overPaper; item: root.viewModel.customPreview }
    EditorSection {
        id: backgrounds
        width: parent.width
        overPaper: root.overPaper
        title: Res.Get("Editor.Background")

        Repeater {
            model: root.viewModel.backgroundImages

            Item {
                id: background
                required property BackgroundImageViewModel modelData
                width: backgrounds.width
                height: 84

                Picture { id: picture; width: 149; height: parent.height; source: background.modelData.file }
                Label { anchors { left: picture.right; leftMargin: Style.gapM } text: background.modelData.label; font: Style.label; color: root.overPaper ? Style.ink : Style.text }
                Row {
                    anchors { left: picture.right; leftMargin: Style.gapS; bottom: parent.bottom }
                    spacing: Style.gapS
                    RoundButton { overPaper: root.overPaper; diameter: Style.touch; icon: "open_in_new"; accessibleName: Res.Get("Editor.OpenExternal"); command: background.modelData.openExternalCommand }
                    RoundButton { overPaper: root.overPaper; diameter: Style.touch; icon: "delete"; accessibleName: Res.Get("Editor.DeleteBackground"); command: background.modelData.deleteCommand }
                }
            }
        }
        TextButton { overPaper: root.overPaper; icon: "add"; text: Res.Get("Editor.AddBackground"); command: root.viewModel.pickBackgroundFileCommand }
        Label { width: parent.width; text: Res.Get("Editor.AddBackgroundTip"); wrapMode: Text.Wrap; font: Style.caption; color: root.overPaper ? Style.inkSoft : Style.textSoft }
    }
}
