import QtQuick

// A button's menu of commands. It is loaded and made when it is first opened. A sub-menu takes its place, and leads
// back.
Item {
    id: root
    property var entries: []
    property var waysBack: [] // what was shown before each sub-menu
    property var menu: null // a CommandList

    function show(commands) {
        if (commands.length === 0) return
        waysBack = []
        turnTo(commands)
    }
    function close() { menu?.close() }

    function turnTo(commands) {
        entries = commands
        if (!menu) menu = Qt.createComponent("CommandList.qml").createObject(root, { owner: root })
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
}
