pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.Office365Plugin

DialogFrame {
    id: root
    required property SettingsDrivesViewModel viewModel

    title: Res.Get("OneDrive.SettingsDriveDialog.Title")

    LabelledTextField {
        id: search
        width: parent.width
        overPaper: true
        header: Res.Get("OneDrive.SettingsDriveDialog.AutoSuggestBoxHeader")
        placeholder: Res.Get("OneDrive.SettingsDriveDialog.Placeholder")
        text: root.viewModel.query
        selectsAllOnEntry: true
        onEdited: text => root.viewModel.Search(text)
        onAccepted: root.viewModel.Search(text, true)
        Component.onCompleted: getFocus()
    }
    Column {
        id: found
        width: parent.width
        spacing: Style.gapXS

        Repeater {
            model: root.viewModel.sites

            ListRow {
                required property SiteViewModel modelData
                width: found.width
                overPaper: true
                icon: "groups"
                text: modelData.name
                details: modelData.address
                onClicked: root.viewModel.ChooseSite(modelData)
            }
        }
        Label {
            width: parent.width
            visible: root.viewModel.places.count > 0
            bottomPadding: Style.gapS
            font: Style.label
            color: Style.inkSoft
            text: Res.Get(root.viewModel.showTeamsChannelFolders ? "OneDrive.SettingsDriveDialog.TeamChannel" : "OneDrive.SettingsDriveDialog.DocumentsLibrary")
        }
        Repeater {
            model: root.viewModel.places

            ListRow {
                required property SitePlaceViewModel modelData
                width: found.width
                overPaper: true
                icon: root.viewModel.showTeamsChannelFolders ? "forum" : "folder"
                text: modelData.name
                selected: modelData === root.viewModel.place
                trailingIcon: selected ? "check_circle" : ""
                onClicked: root.viewModel.place = modelData
            }
        }
        Progress { width: parent.width; visible: root.viewModel.loading; overPaper: true }
        Notice {
            width: parent.width
            visible: text !== ""
            overPaper: true
            isError: root.viewModel.failure !== ""
            text: isError ? root.viewModel.failure : root.viewModel.hasFoundNothing ? Res.Get("OneDrive.SettingsDriveDialog.Nothing") : ""
        }
    }

    buttons: [
        TextButton { overPaper: true; text: Res.Get("Close"); onClicked: root.viewModel.Dismiss() },
        TextButton { overPaper: true; kind: TextButton.Primary; text: Res.Get("Add"); command: root.viewModel.addCommand }
    ]
}
