pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// The rows of a menu, of which only those in view are made. Entries are texts, or objects with a `name` (see textRole)
// and perhaps `icon`, `details` and `isEnabled`.
ScrollList {
    id: root
    property string textRole: "name"
    property int chosenIndex: -1 // gets a tick
    readonly property real mostHeight: 7.5 * Style.touch // half a row tells that there is more
    signal chosen(int index)

    currentIndex: -1
    delegate: ListRow {
        required property var modelData
        required property int index
        width: root.width
        holdsPress: true
        text: typeof modelData === "string" ? modelData : modelData[root.textRole]
        icon: modelData.icon ?? ""
        details: modelData.details ?? ""
        enabled: modelData.isEnabled ?? true
        selected: index === root.chosenIndex
        trailingIcon: selected ? "check" : ""
        Accessible.role: Accessible.MenuItem
        onClicked: root.chosen(index)
    }
}
