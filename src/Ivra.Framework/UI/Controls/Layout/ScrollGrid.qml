import QtQuick
import Ivra.Framework.UI

GridView {
    id: root
    property bool overPaper: false

    clip: true
    boundsBehavior: Flickable.StopAtBounds
    flickableDirection: Flickable.AutoFlickIfNeeded
    Accessible.role: Accessible.List

    ScrollIndicator { view: root; horizontal: root.flow === GridView.FlowTopToBottom; overPaper: root.overPaper }
}
