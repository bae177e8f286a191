import QtQuick
import Ivra.BasePlugin
import Ivra.Common
import Ivra.Framework.UI

EditorSection {
    id: root
    required property EditorWebPropertiesViewModel viewModel

    title: Res.Get("Editor.Web.WebSection")

    SettingText { objectName: "urlTextBox"; visible: root.viewModel.isUrlLink; setting: root.viewModel.url; overPaper: root.overPaper }
    SettingSwitch { setting: root.viewModel.showChrome; overPaper: root.overPaper }
    SettingChoice { setting: root.viewModel.manipulationMode; overPaper: root.overPaper }
    Column {
        width: parent.width
        spacing: Style.gapS

        Label { width: parent.width; text: Res.Get("Editor.Web.Viewport.Header"); font: Style.caption; color: root.overPaper ? Style.inkSoft : Style.textSoft }
        Row {
            id: viewport
            readonly property real half: (width - between.width) / 2 - spacing
            width: parent.width
            spacing: Style.gapS

            Item {
                width: viewport.half
                height: viewportWidth.height
                SettingText { id: viewportWidth; setting: root.viewModel.viewportWidth; header: ""; accessibleName: setting.header; overPaper: root.overPaper }
            }
            Label { id: between; height: parent.height; verticalAlignment: Text.AlignVCenter; text: Res.Get("Editor.DimensionSeparator"); color: root.overPaper ? Style.inkSoft : Style.textSoft }
            Item {
                width: viewport.half
                height: viewportHeight.height
                SettingText { id: viewportHeight; setting: root.viewModel.viewportHeight; header: ""; accessibleName: setting.header; overPaper: root.overPaper }
            }
        }
    }
}
