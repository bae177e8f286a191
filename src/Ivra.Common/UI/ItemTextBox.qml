import QtQuick
import Ivra.Common
import Ivra.Framework.UI

// Shows and edits the text that is typed on an item.
AutoScaleTextBox {
    id: root
    required property ItemTextViewModel writing
    readonly property real noteWidth: Math.max(innerMinWidth, 26 * Math.sqrt(writing.length)) // gives a block of a note's shape

    // The same for a sheet's smaller letters, in steps, or words would jump with each letter typed. Up to `pages` a text keeps
    // the lines that earlier versions gave it, as people may have written on them.
    function pageWidth(usual: real, pages: real): real {
        const wanted = height > 0 ? 100 * Math.round(0.16 * Math.sqrt(writing.laidOutLength * width / height)) : 0
        return wanted > Math.sqrt(pages) * usual ? wanted : usual
    }

    text: writing.text
    onEdited: text => writing.Edit(text)
    onIsFocusedChanged: writing.OnFocusChanged(isFocused)
    Component.onCompleted: writing.OnMade()

    readonly property Connections focusing: Connections {
        target: root.writing
        function onFocusRequested(isWanted: bool) { isWanted ? root.getFocus() : root.releaseFocus() }
    }
}
