import QtQuick
import Ivra.Framework.UI

// A shade that deepens downwards, to lay under text on a picture: in a theme's dark colours, or else in `color`.
Item {
    id: root
    property var theme: null
    property color color: "black"
    property alias radius: shade.radius
    readonly property color gradientStop1: Colors.WithAlpha(theme ? theme.darkColor : color, 0)
    readonly property color gradientStop2: Colors.WithAlpha(theme ? theme.darkDarkColor : color, 0.3)
    readonly property color gradientStop3: Colors.WithAlpha(theme ? theme.darkDarkColor : color, 0.6)

    Rectangle {
        id: shade
        anchors.fill: parent
        gradient: Gradient {
            GradientStop { position: 0; color: root.gradientStop1 }
            GradientStop { position: 0.5; color: root.gradientStop2 }
            GradientStop { position: 1; color: root.gradientStop3 }
        }
    }
}
