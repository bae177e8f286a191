import QtQuick
import Ivra.Framework.UI

// Holds the view that is drawn off the screen.
Item {
    id: root
    property var theme: Colors.defaultTheme

    transformOrigin: Item.TopLeft

    Binding { target: Style; property: "theme"; value: root.theme }
}
