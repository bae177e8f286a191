import QtQuick
import Ivra.BasePlugin
import Ivra.Common
import Ivra.Framework.UI

// What the simulators look like: sliders on the left, and what comes of them on the right. It has one size, and is
// scaled to the item's: so a pinch lays nothing out.
TabFence {
    id: root
    required property SimulatorViewModel viewModel
    required property FormLook colors
    property real cornerRadius
    property string icon
    readonly property alias hasAppeared: columns.hasAppeared
    default property alias sliders: left.data
    property alias results: right.data

    width: 1100
    height: 600
    scale: parent ? parent.width / width : 1
    transformOrigin: Item.TopLeft

    Plate {
        id: side
        width: 540; height: parent.height
        radius: root.cornerRadius / Math.max(0.01, root.scale)
        color: Style.mix(root.colors.background, root.colors.accent, 0.06)
    }
    Rectangle { x: 270; width: 270; height: parent.height; color: side.color } // only the outer corners are round
    Icon { id: picture; x: Style.gapL; y: 18; size: 32; name: root.icon; color: root.colors.accent }
    Label {
        anchors { left: picture.right; leftMargin: Style.gapM; verticalCenter: picture.verticalCenter }
        width: 540 - Style.gapL - x
        text: root.viewModel.name
        font: Style.heading
        color: root.colors.title
    }
    Column { id: left; x: Style.gapL; y: 68; width: 540 - 2 * x; spacing: 10 }

    Column { id: right; x: 564; y: Style.gapL; width: parent.width - x - Style.gapL; spacing: Style.gapS }
    ColumnChartView {
        id: columns
        anchors { left: right.left; right: right.right; top: right.bottom; bottom: disclaimer.top; topMargin: Style.gapS; bottomMargin: Style.gapS }
        colors: root.colors
        chart: root.viewModel.series
        isStill: root.viewModel.isStill
    }
    Label {
        id: disclaimer
        anchors { left: right.left; right: right.right; bottom: parent.bottom; bottomMargin: 14 }
        text: Res.Get("LoanSimulator.Disclaimer")
        font: Style.caption
        color: root.colors.softText
        wrapMode: Text.Wrap
        maximumLineCount: 2
    }
}
