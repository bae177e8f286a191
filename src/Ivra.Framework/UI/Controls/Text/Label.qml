import QtQuick
import Ivra.Framework.UI

// The only text element. Its text is never taken for markup.
Text {
    textFormat: Text.PlainText
    font: Style.body
    color: Style.text
    elide: Text.ElideRight
}
