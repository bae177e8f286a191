import QtQuick
import Ivra.Framework.UI

// The ground of a pane: paper, or dark.
Rectangle {
    property bool overPaper: false

    radius: Style.radiusControl
    color: overPaper ? Style.paper : Style.panel
}
