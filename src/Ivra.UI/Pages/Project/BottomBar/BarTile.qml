import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.UI

ItemLink {
    id: root
    required property BarLinkViewModel modelData
    signal refused(string message)

    viewModel: modelData
    badgeInset: remove.visible ? remove.width - Style.gapS : 0
    command: modelData.showCommand
    commandParameter: root
    Component.onCompleted: modelData.OnLoaded()

    Connections {
        target: root.modelData
        function onRemovalRefused(warningMessage) { root.refused(warningMessage) }
    }
    ChromeButton {
        id: remove
        anchors { top: parent.top; right: parent.right }
        z: 2
        visible: command !== null
        acceptsPen: true
        holdsPress: false
        innerWidth: 28
        buttonTheme: Style.theme
        icon: "close"
        accessibleName: Res.Format("ProjectPage.BottomBar.Remove", [root.name])
        command: root.modelData.removeCommand
        commandParameter: remove
    }
}
