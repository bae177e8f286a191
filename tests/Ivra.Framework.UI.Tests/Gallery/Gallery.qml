import QtQuick
import Ivra.Framework.UI

// Every control on both surfaces, for developers to look at. The Look tests save its picture: see WindowDriver.
Item {
    id: root
    property string themeColor
    property var photo

    Binding { target: Style; property: "theme"; value: Colors.ThemeOf(root.themeColor) }
    Backdrop {
        width: parent.width / 2; height: parent.height
        Sheet { photo: root.photo }
    }
    Rectangle {
        x: width; width: parent.width / 2; height: parent.height
        color: Style.paper
        Sheet { photo: root.photo; overPaper: true }
    }
}
