import QtQuick
import Ivra.Framework.UI

// The box of a text field or drop-down.
Plate {
    property bool overPaper: false
    property bool active: false
    property bool hasError: false
    property color accent: overPaper ? Style.accent : Style.glow
    property color danger: overPaper ? Style.danger : Style.dangerOnDark
    property color edge: overPaper ? Style.paperEdge : Style.alpha(Style.text, 0.45)

    radius: Style.radiusControl
    color: overPaper ? Style.paper : Style.wash
    rimWidth: active || hasError ? 2 : 1
    rimColor: hasError ? danger : active ? accent : edge
}
