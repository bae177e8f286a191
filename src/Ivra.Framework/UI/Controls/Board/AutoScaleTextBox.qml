import QtQuick
import Ivra.Framework.UI

// Text as large as its item has room for: the more of it, the smaller. It takes no touch before its first getFocus().
Viewbox {
    id: root
    property alias text: box.text
    property alias font: box.font
    property alias color: box.color
    property alias textAlignment: box.textAlignment
    property alias padding: box.textblockInnerMargin
    property alias isFocused: box.isFocused
    property alias accessibleName: box.accessibleName
    property real innerMinWidth: 190
    property real innerMaxWidth: 350
    property int innerVerticalAlignment: Qt.AlignTop
    property bool zoomHorizontally: false // a short text is enlarged to the whole width
    property bool isHitTestVisible: false
    signal edited(string text)

    function getFocus() { isHitTestVisible = true; box.getFocus() }
    function releaseFocus() { box.releaseFocus() }

    horizontalAlignment: box.effectiveAlignment
    verticalAlignment: innerVerticalAlignment

    BoardTextBox {
        id: box
        width: Math.min(root.innerMaxWidth, Math.max(root.zoomHorizontally ? Style.touch : root.innerMinWidth, implicitWidth))
        isHitTestVisible: root.isHitTestVisible && (isFocused || text !== "")
        acceptsReturn: true
        textAlignment: Text.AlignLeft
        textWrapping: Text.Wrap
        onEdited: text => root.edited(text)
    }
}
