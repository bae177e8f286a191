import QtQuick

// Scales its one child, which has a size of its own, until it fits.
Item {
    id: root
    default property Item child
    property int horizontalAlignment: Qt.AlignHCenter
    property int verticalAlignment: Qt.AlignVCenter
    property int fillContent: 0 // Qt.Horizontal or Qt.Vertical: the child gets the width or height that fills the box
    readonly property real factor: frame.width > 0 && frame.height > 0 ? Math.min(width / frame.width, height / frame.height) : 1

    children: Item {
        id: frame
        x: (root.width - width * scale) * (root.horizontalAlignment === Qt.AlignLeft ? 0 : root.horizontalAlignment === Qt.AlignRight ? 1 : 0.5)
        y: (root.height - height * scale) * (root.verticalAlignment === Qt.AlignTop ? 0 : root.verticalAlignment === Qt.AlignBottom ? 1 : 0.5)
        width: root.child ? root.child.width : 0
        height: root.child ? root.child.height : 0
        scale: root.factor
        transformOrigin: Item.TopLeft

        Binding { target: root.child; property: "parent"; value: frame }
        Binding { target: root.child; property: "width"; when: root.fillContent === Qt.Horizontal && root.height > 0; value: root.width * frame.height / root.height }
        Binding { target: root.child; property: "height"; when: root.fillContent === Qt.Vertical && root.width > 0; value: root.height * frame.width / root.width }
    }
}
