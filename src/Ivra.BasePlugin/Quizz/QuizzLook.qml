import QtQuick
import Ivra.Framework.UI

// The colours of one quiz. Whatever its author has chosen, each can be read on the ground.
QtObject {
    property color baseColor: Style.theme.baseColor
    property color lightColor: Style.theme.lightColor
    property color darkColor: Style.theme.darkColor
    property color textColor: Style.text

    readonly property bool dark: Colors.Contrast(textColor, Style.night) >= Colors.Contrast(textColor, Style.paper)
    readonly property color ground: Style.legible(dark ? Style.mix(Style.night, darkColor, 0.62) : Style.mix(Style.paper, lightColor, 0.5), textColor, 9)
    readonly property color text: textColor
    readonly property color softText: Style.legible(Style.mix(ground, textColor, 0.72), ground, 4.6)
    readonly property color card: Style.mix(ground, textColor, 0.09) // of an answer
    readonly property color edge: Style.mix(ground, textColor, 0.42)
    readonly property color accent: isAccentDark ? Style.legible(shade, Style.text, 4.6) : shade // of what is chosen, and of the way on
    readonly property color accentText: isAccentDark ? Style.text : Style.legible(Style.ink, accent, 4.6)

    readonly property color shade: Style.legible(baseColor, ground, 3)
    readonly property bool isAccentDark: Colors.Contrast(shade, Style.text) >= 3.2
}
