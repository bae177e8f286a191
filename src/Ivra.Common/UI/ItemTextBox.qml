import QtQuick
import Ivra.Common
import Ivra.Framework.UI

// Shows and edits the text that is typed on an item.
AutoScaleTextBox {
    id: root
    required property ItemTextViewModel writing
    // Chinese, Japanese and Korean letters are as wide as two. While one types, `text` is a letter ahead of `writing.text`.
    readonly property int latinLength: writing.text.replace(/[\u1100-\u11ff\u2e80-\ud7ff\uf900-\ufaff\uff00-\uff60]/g, "  ").length
    readonly property real noteWidth: Math.max(innerMinWidth, 26 * Math.sqrt(latinLength)) // gives a block of a note's shape
    // A sheet's text keeps the lines on which people have written, until it doubles or halves. Even then they depend on its
    // length alone: a wrong paste that is taken back finds the former ones.
    readonly property int laidOutLength: {
        if (!writing.laidOutLength) return latinLength
        const steps = Math.trunc(2 * Math.log2(latinLength / writing.laidOutLength))
        return Math.abs(steps) < 2 ? writing.laidOutLength : writing.laidOutLength * 2 ** (steps / 2)
    }

    // The same for a sheet's smaller letters, in steps, or words would jump with each letter typed. Up to `pages` a text keeps
    // the lines that earlier versions gave it, as people may have written on them.
    function pageWidth(usual: real, pages: real): real {
        const wanted = height > 0 ? 100 * Math.round(0.16 * Math.sqrt(laidOutLength * width / height)) : 0
        return wanted > Math.sqrt(pages) * usual ? wanted : usual
    }

    text: writing.text
    onEdited: text => writing.Edit(text, writing.laidOutLength || latinLength)
    onIsFocusedChanged: writing.OnFocusChanged(isFocused)
    Component.onCompleted: writing.OnMade()

    readonly property Connections focusing: Connections {
        target: root.writing
        function onFocusRequested(isWanted: bool) { isWanted ? root.getFocus() : root.releaseFocus() }
    }
}
