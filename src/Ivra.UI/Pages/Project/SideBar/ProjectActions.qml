pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// The upper half of a side bar: the project, what can be done with it, and the panels of the bottom bar.
Column {
    id: root
    required property SideBarViewModel bar
    required property BottomBarViewModel bottomBar
    readonly property ImportActionsGroup imports: bar.importActionGroup
    readonly property bool isResting: !bar.isOpen

    onIsRestingChanged: { info.close(); importMenu.close() }
    padding: 12
    topPadding: bar.isRight && !bar.canSave ? Style.touch : 12 // below the window's full-screen button
    bottomPadding: Style.gapS
    spacing: Style.gapXS

    component Action: ListRow { width: parent.width - 24 }

    Action {
        objectName: "projectInfo"
        width: parent.width - (root.bar.isRight ? Style.touch : 24) // beside the window's full-screen button
        visible: root.bar.canSave
        font: Style.heading
        lines: 2
        text: root.bar.details.name
        details: root.bar.details.universe
        onClicked: info.toggle()

        BarFlyout {
            id: info

            Column {
                width: info.contentWidth
                Label { width: info.contentWidth; padding: Style.gapM; bottomPadding: 0; text: root.bar.details.name; font: Style.action; wrapMode: Text.Wrap }
                Label { width: info.contentWidth; padding: Style.gapM; topPadding: Style.gapS; text: root.bar.details.descriptionWithoutName; font: Style.caption; color: Style.textSoft; lineHeight: 1.3; wrapMode: Text.Wrap }
                ListRow {
                    width: info.contentWidth
                    icon: "edit"
                    text: Res.Get("ProjectPage.Sidebar.ProjectDetails.Rename")
                    command: root.bar.renameProjectCommand
                    onClicked: info.close()
                }
            }
        }
    }
    Action { visible: root.bar.offersHome; icon: "home"; text: Res.Get("ProjectPage.SideBar.Action.Home"); fill: Style.alpha(Style.accent, 0.7); command: root.bar.homeAction }
    Action {
        objectName: "saveAction"
        visible: root.bar.offersSave
        icon: "save"
        text: Res.Get("ProjectPage.SideBar.Action.Save")
        trailingIcon: justSaved.running ? "check" : ""
        command: root.bar.saveProjectAction

        // Most projects are saved too quickly for anybody to see it.
        Timer { id: justSaved; interval: 3000 }
        Connections { target: root.bar; function onSaved() { justSaved.restart() } }
    }
    Action {
        visible: root.imports.isAvailable
        icon: "file_download"
        text: Res.Get("ProjectPage.SideBar.Action.Import.Label")
        trailingIcon: root.bar.isRight ? "chevron_left" : "chevron_right"
        selected: root.imports.isActive
        onClicked: importMenu.toggle()

        BarFlyout {
            id: importMenu
            onIsOpenChanged: isOpen ? root.imports.OnFlyoutOpening() : root.imports.OnFlyoutClosed()

            Column {
                width: importMenu.contentWidth
                ListRow { width: importMenu.contentWidth; visible: text !== ""; icon: "arrow_back"; text: root.imports.groupName; fill: Style.wash; onClicked: root.imports.OnFlyoutOpening() }
                Repeater {
                    model: root.imports.entries

                    ListRow {
                        required property var modelData
                        required property int index
                        width: importMenu.contentWidth
                        enabled: modelData.isEnabled
                        icon: modelData.icon
                        text: modelData.name
                        trailingIcon: modelData.isGroup ? "chevron_right" : ""
                        Accessible.role: Accessible.MenuItem
                        onClicked: {
                            if (!modelData.isGroup) importMenu.close()
                            Qt.callLater(root.choose, index) // this row may not outlive it
                        }
                    }
                }
            }
        }
    }
    Action { visible: root.bar.offersShare; icon: "share"; text: Res.Get("ProjectPage.SideBar.Action.Share"); command: root.bar.shareAction }
    Item {
        width: parent.width - 24; height: Style.gapS + 1
        visible: panels.visible
        Rectangle { y: Style.gapXS; width: parent.width; height: 1; color: Style.line }
    }
    Grid {
        id: panels
        width: parent.width - 24
        visible: root.bottomBar.bottomActions.count > 0
        columns: 2
        spacing: Style.gapXS

        Repeater {
            model: root.bottomBar.bottomActions

            Pressable {
                id: cell
                required property BottomBarPanelSelector modelData
                width: (panels.width - panels.spacing) / 2; height: 64
                fill: modelData.isSelected ? Style.wash : "transparent"
                accessibleName: modelData.title
                Accessible.selected: modelData.isSelected
                onClicked: modelData.Select()

                Icon { y: 10; anchors.horizontalCenter: parent.horizontalCenter; name: cell.modelData.icon; color: cell.modelData.isSelected ? Style.glow : Style.textSoft }
                Label {
                    y: 37; width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: cell.modelData.title
                    font: Style.caption
                    color: cell.modelData.isSelected ? Style.text : Style.textSoft
                }
            }
        }
    }

    function choose(index: int) { imports.Choose(index) }
}
