import QtQuick
import Ivra.Framework.UI
import Ivra.Office365Plugin

Column {
    id: root
    required property OneDriveSettingsPanelViewModel viewModel

    spacing: Style.gapM

    Label {
        width: parent.width
        font: Style.action
        color: Style.textSoft
        lineHeight: 1.2
        wrapMode: Text.Wrap
        text: Res.Get(root.viewModel.hasAccountConnected ? "OneDrive.SettingsPanel.ConnectedAccount" : "OneDrive.SettingsPanel.NoAccount")
    }
    Flow {
        width: parent.width
        spacing: Style.gapM

        TextButton { icon: "person"; text: Res.Get("OneDrive.SettingsPanel.ManageAccount"); command: root.viewModel.manageAccountCommand }
        TextButton {
            visible: root.viewModel.hasAccountConnected
            icon: "add"
            text: Res.Get("OneDrive.SettingsPanel.AddSharedLibrary")
            command: root.viewModel.addDriveCommand
        }
    }
}
