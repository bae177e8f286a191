pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Ivra.Framework.UI

// A button's menu of commands. It is made when it is first opened. A sub-menu takes its place, and leads back.
Item {
    id: root
    property var entries: []
    property var waysBack: [] // what was shown before each sub-menu
    property DropDownMenu menu

    function show(commands) {
        if (commands.length === 0) return
        waysBack = []
        turnTo(commands)
    }
    function close() { menu?.close() }

    function turnTo(commands) {
        entries = commands
        if (!menu) menu = maker.createObject(root) as DropDownMenu
        menu.open()
    }
    function choose(index: int) {
        const entry = entries[index]
        if (entry.isBack) {
            turnTo(waysBack.pop())
        } else if (entry.entries) {
            waysBack.push(entries)
            turnTo([{ name: entry.name, icon: "arrow_back", isBack: true }, ...entry.entries])
        } else {
            entry.command.Execute(entry.parameter)
        }
    }

    anchors.fill: parent

    Component {
        id: maker

        DropDownMenu {
            model: root.entries
            closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutside
            onChosen: index => root.choose(index)
        }
    }
}
