pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// The lower half of a side bar: four tabs and the panel of one.
Rectangle {
    id: root
    required property SideBarViewModel bar
    property real footerHeight

    component PanelTab: Tab {
        required property int panel
        width: (root.width - 24) / (root.bar.templateMenuDisabled ? 3 : 4)
        height: Style.control
        selected: root.bar.currentPanel === panel
        onClicked: root.bar.ShowPanel(panel)
    }

    color: Style.panelDeep

    Rectangle { y: tabs.height - 1; width: parent.width; height: 1; color: Style.line }
    Row {
        id: tabs
        x: 12
        PanelTab { panel: SideBarViewModel.Templates; visible: !root.bar.templateMenuDisabled; icon: "sticky_note_2"; accessibleName: Res.Get("ProjectPage.SideBar.Templates") }
        PanelTab { panel: SideBarViewModel.Palette; icon: "palette"; accessibleName: Res.Get("ProjectPage.SideBar.Palette") }
        PanelTab { panel: SideBarViewModel.Activities; icon: "groups"; accessibleName: Res.Get("ProjectPage.SideBar.Activities") }
        PanelTab { panel: SideBarViewModel.Settings; icon: "tune"; accessibleName: Res.Get("ProjectPage.SideBar.Settings") }
    }
    ViewHost {
        id: host
        anchors { fill: parent; topMargin: tabs.height; bottomMargin: root.footerHeight }
        content: root.bar.toolbox.current
    }
    Connections {
        target: host.view as AScrollablePage
        function onPageScrolling() { root.bar.OnUserInteraction() }
    }
}
