pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Ivra.Framework.UI

// A button's menu of commands. It is made when it is first opened.
Item {
    id: root
    property var entries: []
    property DropDownMenu menu

    function show(commands) {
        if (commands.length === 0) return
        entries = commands
        if (!menu) menu = maker.createObject(root) as DropDownMenu
        menu.open()
    }

    anchors.fill: parent

    Component {
        id: maker

        DropDownMenu {
            model: root.entries
            closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutside
            onChosen: index => root.entries[index].command.Execute(root.entries[index].parameter)
        }
    }
}
