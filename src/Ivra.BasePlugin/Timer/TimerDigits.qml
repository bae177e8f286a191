pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// A number whose digits keep their places while it runs, though some are narrower than others.
Row {
    id: root
    property string text
    property font font: Style.display
    property color color: Style.text
    readonly property real digitWidth: widest.advanceWidth

    TextMetrics { id: widest; font: root.font; text: "0" }
    Repeater {
        model: root.text.length
        Label {
            required property int index
            width: root.digitWidth
            horizontalAlignment: Text.AlignHCenter
            elide: Text.ElideNone
            text: root.text.charAt(index)
            font: root.font
            color: root.color
        }
    }
}
