import QtQuick
import Ivra.Framework.UI

// A round button in its item's theme, whose rim keeps it visible on any content.
BoardButton {
    id: root
    property alias icon: glyph.name
    property var buttonTheme: null
    property bool hasBackground: true
    property bool inverse: false // white without a background, for dark content
    property bool highlight: false
    property real innerWidth: 40
    property real innerHeight: innerWidth
    property real scalableMargin: 0
    property color baseColor: !buttonTheme ? "black" : Style.alpha(highlight ? buttonTheme.baseColor : buttonTheme.mediumDarkColor, 1)
    readonly property color backgroundColor: hasBackground ? Style.legible(baseColor, Style.text, 4.6) : "transparent"
    readonly property color foregroundColor: Style.alpha(inverse !== hasBackground ? Style.text : baseColor, enabled ? 1 : 0.45)

    inset: Math.max(scalableMargin, (Style.touch - Math.min(innerWidth, innerHeight)) / 2)
    implicitWidth: innerWidth + 2 * inset
    implicitHeight: innerHeight + 2 * inset
    radius: height / 2 - inset
    fill: backgroundColor
    rimColor: Style.alpha(Style.text, !hasBackground ? 0 : highlight ? 1 : 0.4)
    rimWidth: 1.5
    opacity: 1 // only the icon of a disabled one fades: a faded disc would be blank on a white page
    accessibleName: glyph.meaning

    Icon { id: glyph; anchors.centerIn: parent; size: root.innerHeight * (root.hasBackground ? 0.5 : 0.7); color: root.foregroundColor }
}
