pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// Entries are texts, or objects with a `name` (see textRole) and perhaps `icon`, `details` and `isEnabled`.
Flyout {
    id: root
    property alias model: list.model
    property string textRole: "name"
    property int currentIndex: -1 // gets a tick
    signal chosen(int index)

    function textOf(entry) { return !entry ? "" : typeof entry === "string" ? entry : entry[textRole] }

    contentWidth: 280
    contentHeight: Math.min(list.contentHeight, 7.5 * Style.touch)
    onAboutToShow: {
        list.currentIndex = -1 // the ring of the keyboard shows from the first arrow key on
        list.positionViewAtIndex(currentIndex, ListView.Contain)
    }

    ScrollList {
        id: list
        anchors.fill: parent
        focus: true
        currentIndex: -1
        onContentYChanged: root.keepOpen()
        delegate: ListRow {
            required property var modelData
            required property int index
            width: list.width
            text: root.textOf(modelData)
            icon: modelData.icon ?? ""
            details: modelData.details ?? ""
            enabled: modelData.isEnabled ?? true
            selected: index === root.currentIndex
            trailingIcon: selected ? "check" : ""
            Accessible.role: Accessible.MenuItem
            onClicked: { root.close(); root.chosen(index) }
        }
    }
}
