import QtQuick
import Ivra.Framework.UI

// One of a few choices that stand side by side in a side bar's panel.
Pressable {
    property bool selected: false
    readonly property color foreground: selected ? Style.panelDeep : Style.text

    implicitHeight: Style.control
    fill: selected ? Style.chosen : Style.wash
    Accessible.role: Accessible.RadioButton
    Accessible.checked: selected
}
