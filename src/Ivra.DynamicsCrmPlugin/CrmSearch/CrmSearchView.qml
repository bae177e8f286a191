pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Common
import Ivra.DynamicsCrmPlugin
import Ivra.Framework.UI

// The page has one width, and is scaled to the item's: so a pinch lays nothing out.
ItemView {
    id: root
    required property CrmSearchViewModel viewModel
    readonly property color accent: Style.legible(viewModel.theme.baseColor, Style.paper, 4.6)
    readonly property color titleColor: Style.legible(viewModel.theme.darkColor, Style.paper, 4.6)

    color: Style.paper
    isInitialized: true

    component Heading: Label { width: parent.width; font: Style.label; color: root.titleColor }
    component Action: TextButton { overPaper: true; acceptsPen: false; holdsPress: true }

    Picture { anchors.fill: parent; source: root.viewModel.background; radius: root.cornerRadius }
    TabFence {
        id: page
        width: 900
        height: root.width > 0 ? Math.round(root.height / scale) : 0
        scale: Math.max(1, root.width) / width
        transformOrigin: Item.TopLeft

        Item { // round only where the item is
            width: side.x + side.width + Style.gapM
            height: parent.height
            clip: true
            Plate { width: parent.width + radius; height: parent.height; radius: root.cornerRadius / page.scale; color: Style.alpha(Style.paperWash, 0.92) }
        }
        Column { // whoever presents
            id: side
            x: Style.gapL; y: Style.gapL
            width: 250
            spacing: Style.gapM

            Label { width: parent.width; text: Res.Get("CrmSearch.Title"); font: Style.heading; color: root.titleColor; wrapMode: Text.Wrap }
            Heading { text: Res.Get("CrmSearch.Counsellor"); visible: root.viewModel.isConnected }
            Contact { visible: root.viewModel.isConnected; color: root.viewModel.theme.baseColor; picture: root.viewModel.msAccountPicture }
            Column {
                width: parent.width
                visible: root.viewModel.isConnected
                spacing: Style.gapXS
                Label { objectName: "counsellor"; width: parent.width; text: root.viewModel.msAccountName; font: Style.action; color: Style.ink; wrapMode: Text.Wrap }
                Label { width: parent.width; visible: text !== ""; text: root.viewModel.msAccountField1; font: Style.caption; color: Style.inkSoft }
                Label { width: parent.width; visible: text !== ""; text: root.viewModel.msAccountField2; font: Style.caption; color: Style.inkSoft }
            }
            Action {
                x: -Style.gapM
                visible: root.viewModel.hasInstance && root.viewModel.dynamicsAddress !== ""
                kind: TextButton.Quiet
                icon: "open_in_new"
                text: Res.Get("CrmSearch.Dashboard")
                command: root.viewModel.dashboardCommand
            }
            Label {
                objectName: "crmAddress"
                width: parent.width
                visible: root.viewModel.hasInstance
                text: root.viewModel.dynamicsAddress.replace("https://", "")
                font: Style.caption
                color: Style.inkSoft
                wrapMode: Text.WrapAnywhere
            }
        }

        Column { // before there is a CRM to work with
            anchors { left: side.right; right: parent.right; margins: Style.gapXL; verticalCenter: parent.verticalCenter }
            visible: !root.viewModel.hasInstance
            spacing: Style.gapL

            Progress { anchors.horizontalCenter: parent.horizontalCenter; overPaper: true; visible: root.viewModel.loadingAccount }
            Notice {
                anchors.horizontalCenter: parent.horizontalCenter
                overPaper: true
                visible: !root.viewModel.loadingAccount && !root.viewModel.mustSelectInstance
                icon: root.viewModel.canSignIn && root.viewModel.isConnected ? "cloud_off" : "account_circle"
                text: !root.viewModel.canSignIn ? Res.Get("Crm.NoClientId")
                    : !root.viewModel.isConnected ? Res.Get("CrmSearch.ConnectPrompt") : root.viewModel.instanceProblem
            }
            Action {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: root.viewModel.canSignIn && !root.viewModel.isConnected && !root.viewModel.loadingAccount
                kind: TextButton.Primary
                text: Res.Get("CrmSearch.Connect")
                command: root.viewModel.connectCommand
            }
            Action {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: root.viewModel.noInstancesAvailable && !root.viewModel.loadingAccount
                icon: "refresh"
                text: Res.Get("CrmSearch.Retry")
                command: root.viewModel.retryCommand
            }
            Heading { visible: root.viewModel.mustSelectInstance; text: Res.Get("CrmSearch.SelectInstance") }
            ItemDropDown {
                width: parent.width
                visible: root.viewModel.mustSelectInstance
                placeholder: Res.Get("CrmSearch.SelectInstance")
                model: root.viewModel.dynamicsInstances
                currentIndex: root.viewModel.selectedDynamicsInstance
                onChosen: index => root.viewModel.selectedDynamicsInstance = index
            }
            Action {
                anchors.right: parent.right
                visible: root.viewModel.mustSelectInstance
                kind: TextButton.Primary
                text: Res.Get("CrmSearch.ValidateInstance")
                command: root.viewModel.validateInstanceCommand
            }
        }

        Column {
            id: work
            anchors { left: side.right; right: parent.right; leftMargin: Style.gapXL; rightMargin: Style.gapXL; top: parent.top; topMargin: Style.gapXL }
            visible: root.viewModel.hasInstance
            enabled: root.viewModel.leadSectionEnabled
            spacing: Style.gapM

            Heading { text: root.viewModel.searchLabel }
            Action {
                visible: !root.viewModel.lead && !root.viewModel.showSearchBox
                kind: TextButton.Primary
                icon: "search"
                text: root.viewModel.searchLabel
                command: root.viewModel.searchCommand
            }
            Repeater {
                model: root.viewModel.showSearchBox ? 1 : 0
                LeadSearchBox { width: work.width; viewModel: root.viewModel }
            }
            Progress { width: parent.width; overPaper: true; visible: root.viewModel.loadingLead }
            Label { objectName: "information"; width: parent.width; visible: text !== ""; text: root.viewModel.informationText; color: Style.inkSoft; wrapMode: Text.Wrap }
            Row {
                visible: root.viewModel.lead !== null
                spacing: Style.gapM
                Contact { color: root.viewModel.theme.baseColor; initials: root.viewModel.lead?.initials ?? "" }
                Column {
                    width: work.width - 64 - change.width - 2 * Style.gapM
                    anchors.verticalCenter: parent.verticalCenter
                    spacing: Style.gapXS
                    Label { objectName: "leadTitle"; width: parent.width; text: root.viewModel.lead?.title ?? ""; font: Style.heading; color: Style.ink }
                    Label { width: parent.width; visible: text !== ""; text: root.viewModel.lead?.field1 ?? ""; font: Style.label; color: Style.inkSoft }
                    Label { width: parent.width; visible: text !== ""; text: root.viewModel.lead?.field2 ?? ""; font: Style.label; color: Style.inkSoft }
                }
                BoardButton {
                    id: change
                    anchors.verticalCenter: parent.verticalCenter
                    overPaper: true
                    radius: height / 2
                    fill: Style.paperWash
                    accessibleName: Res.Get("CrmSearch.ChangeLead")
                    command: root.viewModel.searchCommand
                    Icon { anchors.centerIn: parent; name: "person_search"; color: Style.ink }
                }
            }
        }

        Column {
            anchors { left: work.left; right: work.right; bottom: parent.bottom; bottomMargin: Style.gapL }
            visible: root.viewModel.hasInstance
            spacing: Style.gapM

            Heading { text: Res.Get("CrmSearch.Documents") }
            Row {
                spacing: Style.gapM
                Label { anchors.verticalCenter: parent.verticalCenter; text: root.viewModel.nbDocuments; color: Style.ink }
                Action { icon: "star"; kind: TextButton.Quiet; text: Res.Get("CrmSearch.ShowDocuments"); command: root.viewModel.showDocumentsCommand }
                Action { icon: "share"; kind: TextButton.Quiet; text: Res.Get("CrmSearch.Share"); command: root.viewModel.shareCommand }
            }
            Action {
                anchors.right: parent.right
                kind: TextButton.Primary
                icon: "cloud_upload"
                text: Res.Get("CrmSearch.CreateOpportunity")
                command: root.viewModel.createOpportunityCommand
            }
        }
    }
}
