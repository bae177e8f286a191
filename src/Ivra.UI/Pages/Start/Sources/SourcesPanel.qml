pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// The side of the start page: where content lies, who is signed in, and the way to the settings.
Plate {
    id: root
    required property StartPageViewModel page
    required property real band
    readonly property AccountPanelViewModel account: page.account

    color: Style.panel
    lowerColor: Style.panelDeep

    Row {
        x: 26; y: (root.band - height) / 2
        visible: !root.page.appLogoDisabled
        spacing: Style.gapM

        ImageEx { anchors.verticalCenter: parent.verticalCenter; width: 56; height: 56; source: Style.mark }
        Column {
            anchors.verticalCenter: parent.verticalCenter

            Label { text: root.page.appTitle; font: Style.title }
            Label { text: Res.Format("StartPage.Version", [root.page.versionNumber]); font: Style.caption; color: Style.textSoft }
        }
    }
    ScrollArea {
        anchors { fill: parent; margins: Style.gapM; topMargin: root.band; bottomMargin: foot.height + Style.gapXL }
        visible: !root.page.sourcesDisabled
        contentHeight: list.height

        Column {
            id: list
            width: parent.width
            spacing: Style.gapXS

            Repeater {
                model: root.page.sources

                ListRow {
                    id: entry
                    required property SourceViewModel modelData

                    width: list.width
                    icon: modelData.originIcon
                    text: modelData.name
                    details: modelData.details
                    selected: modelData === root.page.selectedSource
                    onClicked: root.page.Select(modelData)
                    Keys.forwardTo: [menu]

                    ContextMenu { id: menu; button: entry; onRequested: show(entry.modelData.MenuEntries()) }
                }
            }
            ListRow {
                width: list.width; height: Style.control
                icon: "add"
                text: Res.Get("StartPage.AddLocation")
                onClicked: locations.show(root.page.AddSourceEntries())

                CommandMenu { id: locations }
            }
            Timer { id: patience; interval: Style.slow; running: true }
            Progress { x: Style.gapM; width: list.width - 2 * x; height: 4; visible: root.page.sourcesLoading && !patience.running }
        }
    }
    Column {
        id: foot
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Style.gapM; bottomMargin: Style.gapL }
        spacing: Style.gapXS

        Label {
            width: foot.width
            visible: root.account.showConnectionHelp
            padding: Style.gapM
            text: Res.Get("StartPage.ConnectionHelp")
            font: Style.caption
            color: Style.textSoft
            wrapMode: Text.Wrap
        }
        ListRow {
            width: foot.width; height: Style.control
            visible: root.account.isOffered
            icon: root.account.hasAccount ? " " : "account_circle"
            text: root.account.name
            command: root.page.accountCommand

            Rectangle {
                x: 10; anchors.verticalCenter: parent.verticalCenter
                visible: root.account.hasAccount
                width: 36; height: 36; radius: 18
                color: Style.accent

                Label { anchors.centerIn: parent; text: root.account.initials; font: Style.caption }
                Picture { anchors.fill: parent; radius: 18; source: root.account.picture }
            }
        }
        ListRow {
            width: foot.width; height: Style.control
            icon: "settings"
            text: Res.Get("StartPage.Settings")
            command: root.page.settingsCommand
        }
    }
}
