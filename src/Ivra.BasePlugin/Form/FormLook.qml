import QtQuick
import Ivra.Framework.UI

// The colours of one form, in its item's theme. Whatever the theme, each can be read on the form's background.
QtObject {
    property var theme: Style.theme
    property bool dark: false
    property color background: Style.paper

    readonly property color text: Style.legible(dark ? Style.text : Style.ink, background, 7)
    readonly property color softText: Style.legible(dark ? Style.mix(background, Style.text, 0.74) : Style.inkSoft, background, 4.6)
    readonly property color title: Style.legible(dark ? theme.baseColor : theme.darkColor, background, 4.6)
    readonly property color accent: Style.legible(theme.baseColor, background, 4.6)
    readonly property color danger: Style.legible(dark ? Style.dangerOnDark : Style.danger, background, 4.6)
    readonly property color field: dark ? Style.wash : Style.paper
    readonly property color edge: dark ? Style.alpha(Style.text, 0.45) : Style.paperEdge
}
