import QtQuick
import Ivra.Framework.UI

// It takes presses only within its circle: the squares of neighbours on a ring would overlap.
BoardButton {
    id: root
    property point centre

    x: Math.round(centre.x) - width / 2
    y: Math.round(centre.y) - height / 2
    height: width
    radius: width / 2
    overPaper: true
    containmentMask: QtObject {
        function contains(at: point): bool { return Math.hypot(at.x - root.radius, at.y - root.radius) <= root.radius }
    }
}
