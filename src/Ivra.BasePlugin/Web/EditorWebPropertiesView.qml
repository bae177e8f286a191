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
    Row {
        width: parent.width
        spacing: Style.gapS

        Item {
            width: (parent.width - parent.spacing) / 2
            height: viewportWidth.height
            SettingText { id: viewportWidth; setting: root.viewModel.viewportWidth; overPaper: root.overPaper }
        }
        Item {
            width: (parent.width - parent.spacing) / 2
            height: viewportHeight.height
            SettingText { id: viewportHeight; setting: root.viewModel.viewportHeight; overPaper: root.overPaper }
        }
    }
}
