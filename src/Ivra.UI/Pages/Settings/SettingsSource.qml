import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// A location, and while it is selected, what can be done with it.
Column {
    id: root
    required property SettingsUniverseSourceViewModel modelData
    signal clicked

    spacing: Style.gapS

    ListRow {
        width: parent.width
        icon: root.modelData.originIcon
        text: root.modelData.name
        details: root.modelData.description
        trailingIcon: root.modelData.isStartingSource ? "home" : ""
        selected: root.modelData.isSelected
        onClicked: root.clicked()
    }
    Flow {
        width: parent.width
        visible: root.modelData.isSelected
        spacing: Style.gapS

        TextButton { icon: "home"; text: Res.Get("SettingsPage.StartingSource"); command: root.modelData.startingSourceCommand }
        TextButton { visible: canExecute; icon: "download"; text: Res.Get("SettingsPage.Install"); command: root.modelData.installCommand }
        TextButton { icon: "remove_circle_outline"; text: Res.Get("SettingsPage.Remove"); command: root.modelData.removeCommand }
    }
}
