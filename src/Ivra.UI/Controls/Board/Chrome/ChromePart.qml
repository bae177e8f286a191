import QtQuick
import Ivra.Framework.UI

// A part of an item's chrome. Its one child fades to `presence`, and exists only while it shows.
Item {
    id: root

    property real presence: 1
    default property alias part: maker.delegate

    opacity: presence
    data: Repeater { id: maker; model: root.presence > 0 || root.opacity > 0 ? 1 : 0 }

    Behavior on opacity { NumberAnimation { duration: Style.normal; easing.type: Style.easing } }
}
