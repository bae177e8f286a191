import QtQuick
import Ivra.Framework.UI

// Runs of text, each a string or { text, bold, italic }; "\n" breaks the line. No run is ever taken for markup.
Label {
    property var inlines: []

    function markupOf(run) {
        const isPlain = typeof run === "string"
        const escaped = (isPlain ? run : run.text).replace(/&/g, "&amp;").replace(/</g, "&lt;").replace(/>/g, "&gt;").replace(/\n/g, "<br>").replace(/\u00a0/g, "&nbsp;")
        const slanted = !isPlain && run.italic ? `<i>${escaped}</i>` : escaped
        return !isPlain && run.bold ? `<b>${slanted}</b>` : slanted
    }

    text: Array.from(inlines || []).map(markupOf).join("")
    textFormat: Text.StyledText
    wrapMode: Text.Wrap
}
