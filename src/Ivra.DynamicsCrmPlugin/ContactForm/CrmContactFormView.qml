pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Common
import Ivra.DynamicsCrmPlugin
import Ivra.Framework.UI

// The page has one width, and is scaled to the item's: so a pinch lays nothing out.
ItemView {
    id: root
    required property CrmContactFormViewModel viewModel

    color: Style.paper
    isInitialized: true

    component Field: ContactFieldView { width: fields.width; form: root.viewModel }

    Picture { anchors.fill: parent; source: root.viewModel.background; radius: root.cornerRadius }
    TabFence {
        width: 600
        height: root.width > 0 ? Math.round(root.height / scale) : 0
        scale: Math.max(1, root.width) / width
        transformOrigin: Item.TopLeft

        Label {
            id: title
            x: Style.gapL; y: Style.gapL
            width: parent.width - x - 2 * Style.touch // the board's buttons lie in that corner
            text: Res.Get("CrmForm.Title")
            font: Style.title
            color: root.viewModel.titleForeground
            wrapMode: Text.Wrap
            maximumLineCount: 2
        }
        ScrollArea {
            anchors { left: parent.left; right: parent.right; top: title.bottom; bottom: parent.bottom; margins: Style.gapL; topMargin: Style.gapM; rightMargin: Style.gapS }
            overPaper: true
            contentHeight: fields.height

            Column {
                id: fields
                width: parent.width - Style.gapM // the indicator lies beside them
                spacing: 12

                Field { header: Res.Get("CrmForm.FirstName"); value: root.viewModel.firstName }
                Field { header: Res.Get("CrmForm.LastName"); value: root.viewModel.lastName }
                Field { header: Res.Get("CrmForm.Email"); value: root.viewModel.email }
                Field { header: Res.Get("CrmForm.PhoneNumber"); value: root.viewModel.phoneNumber }
                Field { header: Res.Get("CrmForm.Organization"); value: root.viewModel.organization }
                Field {
                    id: budget
                    header: root.viewModel.budgetCurrency
                    value: root.viewModel.budget
                    digitsOnly: true
                    selectsAllOnEntry: true
                    error: isRefused || forgetting.running ? Res.Get("CrmForm.OnlyDigits") : ""
                    onEdited: forgetting.stop()
                    onRefused: forgetting.restart()
                    readonly property bool isRefused: value.isRefused
                    onIsRefusedChanged: forgetting.restart() // the last number is back, and whoever left the field wonders why
                    readonly property Timer forgetting: Timer { interval: 2000 }
                }
                TextButton {
                    visible: root.viewModel.serverAddress !== ""
                    overPaper: true
                    acceptsPen: false
                    holdsPress: true
                    kind: TextButton.Quiet
                    icon: "open_in_new"
                    text: root.viewModel.serverAddress
                    command: root.viewModel.openServerCommand
                }
            }
        }
    }
}
