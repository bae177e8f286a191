pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// A scale, columns with their labels, and a legend. A new chart's bars appear one after the other.
Item {
    id: root
    required property FormLook colors
    property var chart // a ColumnChart
    property bool isStill: false
    readonly property bool hasAppeared: isStill || !appearing.running
    property real appeared // how many bars have
    readonly property list<color> palette: [colors.accent, Style.mix(colors.background, colors.accent, 0.55),
                                            Style.mix(colors.background, colors.text, 0.55), Style.mix(colors.background, colors.accent, 0.25)]

    onChartChanged: appearing.restart()
    NumberAnimation on appeared { id: appearing; from: 0; to: root.chart.bars.length + 1; duration: 80 * to }

    TextMetrics { id: highest; font: Style.caption; text: root.chart.scaleValues[0]?.text ?? "" }
    Item {
        id: plot
        anchors { fill: parent; leftMargin: Math.max(68, highest.advanceWidth + Style.gapS); topMargin: Style.gapS; bottomMargin: 56 }

        Repeater {
            model: root.chart.scaleValues
            Rectangle {
                id: line
                required property var modelData
                y: Math.round(modelData.position * plot.height)
                width: plot.width; height: 1
                antialiasing: true // or on a smaller item, it may fall between two rows of pixels
                color: Style.mix(root.colors.background, root.colors.text, 0.12)
                Label {
                    anchors { right: parent.left; rightMargin: Style.gapS; verticalCenter: parent.verticalCenter }
                    text: line.modelData.text
                    font: Style.caption
                    color: root.colors.softText
                }
            }
        }
        Repeater {
            model: root.chart.bars
            Rectangle {
                id: bar
                required property var modelData
                required property int index
                x: modelData.place.x * plot.width
                y: modelData.place.y * plot.height
                width: modelData.place.width * plot.width
                height: modelData.place.height * plot.height
                color: root.palette[modelData.series % root.palette.length]
                opacity: root.hasAppeared ? 1 : Math.max(0, Math.min(1, root.appeared - index))
                Label {
                    anchors.centerIn: parent
                    visible: bar.height >= 20 && implicitWidth <= bar.width
                    text: bar.modelData.text
                    font: Style.caption
                    color: Style.legible(root.colors.background, bar.color, 4.6)
                }
            }
        }
        Rectangle { y: plot.height; width: plot.width; height: 1; antialiasing: true; color: root.colors.softText }
        Repeater {
            model: root.chart.labels
            Label {
                required property var modelData
                x: modelData.position * plot.width - width / 2
                y: plot.height + Style.gapXS
                width: plot.width / root.chart.labels.length - Style.gapXS
                horizontalAlignment: Text.AlignHCenter
                text: modelData.text
                font: Style.caption
                fontSizeMode: Text.HorizontalFit
                minimumPixelSize: 8
                color: root.colors.softText
            }
        }
    }
    Row {
        anchors.bottom: parent.bottom
        spacing: Style.gapM
        Repeater {
            model: root.chart.legends
            Row {
                id: legend
                required property var modelData
                spacing: 6
                Rectangle { anchors.verticalCenter: parent.verticalCenter; width: 14; height: 14; radius: 3; color: root.palette[legend.modelData.series % root.palette.length] }
                Label { text: legend.modelData.caption; font: Style.caption; color: root.colors.text }
            }
        }
    }
}
