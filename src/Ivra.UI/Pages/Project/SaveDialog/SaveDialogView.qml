pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property SaveDialogViewModel viewModel

    component Paragraph: Label { width: parent.width; visible: text !== ""; color: Style.inkSoft; wrapMode: Text.Wrap }

    title: Res.Get("ProjectPage.SaveDialog.Title")

    TextField {
        width: parent.width
        overPaper: true
        editing: true
        placeholder: Res.Get("ProjectPage.SaveDialog.NamePlaceHolder")
        text: root.viewModel.name
        onEdited: root.viewModel.name = text
        onAccepted: root.viewModel.Save()
        Component.onCompleted: selectAll()
    }
    Column {
        id: places
        width: parent.width
        spacing: Style.gapXS

        Paragraph {
            bottomPadding: Style.gapS
            font: Style.label
            text: root.viewModel.canChooseDestination ? Res.Get("ProjectPage.SaveDialog.SaveOn")
                : root.viewModel.fixedDestination ? Res.Get("ProjectPage.SaveDialog.SavedOn") : ""
        }
        Repeater {
            model: root.viewModel.destinations

            ListRow {
                required property ProjectDestinationViewModel modelData
                width: places.width
                visible: root.viewModel.canChooseDestination || selected
                overPaper: true
                icon: modelData.storeIcon
                text: modelData.name
                details: modelData.details
                selected: modelData === root.viewModel.destination
                trailingIcon: selected && root.viewModel.canChooseDestination ? "check_circle" : ""
                onClicked: root.viewModel.destination = modelData
            }
        }
        Progress { width: parent.width; visible: root.viewModel.loading; overPaper: true }
        Notice { width: parent.width; visible: text !== ""; overPaper: true; icon: "usb"; text: root.viewModel.request }
        ListRow {
            objectName: "saveHere"
            width: parent.width
            visible: root.viewModel.canSaveHere
            overPaper: true
            icon: "computer"
            text: Res.Get("ProjectPage.SaveDialog.SaveHere")
            details: Res.Get("ProjectPage.SaveDialog.SaveHere.Details")
            onClicked: root.viewModel.SaveHere()
        }
        TextButton {
            visible: root.viewModel.addSourceNames.length > 0
            enabled: root.viewModel.addSourceCommand.enabled
            overPaper: true
            kind: TextButton.Quiet
            icon: "add"
            text: Res.Get("ProjectPage.SaveDialog.AddLocation")
            onClicked: clouds.toggle()

            DropDownMenu { id: clouds; model: root.viewModel.addSourceNames; onChosen: index => root.viewModel.addSourceCommand.Execute(index) }
        }
    }
    Paragraph { text: root.viewModel.infosTitle; font: Style.label; color: Style.ink }
    Paragraph { text: root.viewModel.infosContent }
    Paragraph { text: root.viewModel.warningMessage; color: Style.warning }

    buttons: [
        TextButton { overPaper: true; text: Res.Get("Cancel"); onClicked: root.viewModel.Dismiss() },
        TextButton {
            objectName: "saveButton"
            overPaper: true
            kind: TextButton.Primary
            enabled: root.viewModel.canSave
            text: Res.Get("Save")
            onClicked: root.viewModel.Save()
        }
    ]
}
