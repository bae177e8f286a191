pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Shapes
import Ivra.Framework.UI
import Ivra.Common
import Ivra.Slides

// The hotspots and text boxes of a slide. Lay it over the slide's picture: it fits itself in as that does.
Item {
    id: root
    property SlideViewModel slide
    property var frameTheme: null // draws the rectangular ones, so that all can be seen
    readonly property size extent: slide ? slide.size : Qt.size(1, 1)

    // On a plate, so that it can be read on any page.
    component Title: Rectangle {
        id: plate
        required property PoiViewModel poi
        property alias font: caption.font

        visible: poi.title !== ""
        width: caption.width + height * 0.8
        height: caption.height * 1.4
        radius: height / 2
        color: poi.titleColor.hslLightness > 0.4 ? Style.scrim : Style.alpha(Style.paper, 0.85)

        Label { id: caption; anchors.centerIn: parent; text: plate.poi.title; color: plate.poi.titleColor; horizontalAlignment: Text.AlignHCenter }
    }

    Item {
        id: sheet
        readonly property font titleFont: Qt.font({ family: Style.label.family, weight: Style.label.weight, pixelSize: Math.max(1, height / 24) })

        anchors.centerIn: parent
        width: root.extent.width
        height: root.extent.height
        scale: Math.min(root.width / width, root.height / height)
        clip: true

        Repeater {
            model: root.slide ? root.slide.pois : null
            BoardButton {
                id: hotspot
                required property PoiViewModel modelData

                x: modelData.box.x; y: modelData.box.y; width: modelData.box.width; height: modelData.box.height
                rotation: modelData.rotation
                radius: 0
                overPaper: true
                activeFocusOnTab: false
                accessibleName: modelData.title || modelData.link
                onClicked: modelData.showPoiCommand.Execute(ShowSource.Of(hotspot))

                ImageEx { anchors.fill: parent; source: hotspot.modelData.image }
                Rectangle {
                    anchors.fill: parent
                    visible: root.frameTheme !== null
                    color: Style.alpha(root.frameTheme?.baseColor ?? Style.accent, 0.3)
                    border { width: 2 / sheet.scale; color: root.frameTheme?.darkColor ?? Style.accent }
                }
                Title {
                    anchors { horizontalCenter: parent.horizontalCenter; verticalCenter: hotspot.modelData.image.isEmpty ? parent.verticalCenter : parent.bottom }
                    poi: hotspot.modelData
                    font: sheet.titleFont
                }
            }
        }
        Repeater {
            model: root.slide ? root.slide.polygonalPois : null
            PolygonArea {
                id: region
                required property PoiViewModel modelData

                x: modelData.box.x; y: modelData.box.y; width: modelData.box.width; height: modelData.box.height
                outline: modelData.points
                opacity: pressed ? 0.7 : 1
                acceptsPen: false
                holdsPress: true
                Accessible.role: Accessible.Button
                Accessible.name: modelData.title || modelData.link
                Accessible.onPressAction: click()
                onClicked: modelData.showPoiCommand.Execute(ShowSource.Of(region))

                Shape {
                    x: -region.x; y: -region.y
                    ShapePath {
                        fillColor: region.modelData.color
                        strokeWidth: -1
                        PathPolyline { path: region.modelData.points }
                    }
                }
                Title {
                    x: poi.centroid.x - region.x - width / 2
                    y: poi.centroid.y - region.y - height / 2
                    poi: region.modelData
                    font: sheet.titleFont
                }
            }
        }
        Repeater {
            model: root.slide ? root.slide.reportTextblocks : null
            Label {
                required property ReportTextblockViewModel modelData

                x: modelData.box.x; y: modelData.box.y; width: modelData.box.width; height: modelData.box.height
                rotation: modelData.rotation
                text: modelData.text
                font: modelData.font
                color: modelData.fontColor
                horizontalAlignment: modelData.horizontalAlignment
                verticalAlignment: modelData.verticalAlignment
                wrapMode: modelData.acceptsReturn ? Text.Wrap : Text.NoWrap
            }
        }
        Repeater {
            model: root.slide ? root.slide.textBoxes : null
            BoardTextBox {
                required property InteractiveTextBoxViewModel modelData

                x: modelData.box.x; y: modelData.box.y; width: modelData.box.width; height: modelData.box.height
                rotation: modelData.rotation
                enableFocusByTouch: true
                accessibleName: modelData.name
                text: modelData.text
                font: modelData.font
                color: modelData.fontColor
                textAlignment: modelData.horizontalAlignment
                verticalAlignment: modelData.verticalAlignment
                acceptsReturn: modelData.acceptsReturn
                textWrapping: modelData.acceptsReturn ? Text.Wrap : Text.NoWrap
                onEdited: text => modelData.SetText(text)
            }
        }
    }
}
