import QtQuick
import Ivra.Framework.UI

// A sheet of paper: board items, notes, dialogs.
Rectangle {
    property alias elevation: shadow.elevation

    radius: Style.radiusItem
    color: Style.paper
    antialiasing: true

    Shadow { id: shadow }
}
