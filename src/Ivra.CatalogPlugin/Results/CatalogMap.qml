pragma ComponentBehavior: Bound
import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// The results on a street map. A touched pin opens the list of those that it stands for.
Item {
    id: root
    required property CatalogResultsViewModel viewModel
    property bool isMenuLeft: false // over this map
    readonly property MapViewModel map: viewModel.map
    readonly property bool isReady: !ground.item || ground.item.isReady

    Connections {
        target: root.viewModel
        function onFlyoutRequested() { ground.item.openFlyout() }
    }
    Repeater { // A catalogue without a map has none of this.
        id: ground
        property var item: null
        model: root.map ? 1 : 0
        onItemAdded: (index, made) => item = made
        onItemRemoved: item = null

        Item {
            id: frame
            readonly property alias isReady: streets.isReady
            function openFlyout() { list.open() }

            width: root.width; height: root.height
            clip: true

            Rectangle { anchors.fill: parent; color: "#E9EBE6" }
            MapContainer {
                id: streets
                objectName: "map"
                anchors.fill: parent
                viewModel: root.map
                isHitTestVisible: root.map.enableInteraction
                keepsTouch: true

                Repeater {
                    model: root.map.pins
                    MapPin {
                        id: pin
                        required property MapPinViewModel modelData
                        readonly property var look: modelData.isCluster ? root.map.clusterStyle : root.map.pinStyle

                        width: 30 * look.scale; height: width
                        acceptsPen: false
                        holdsPress: true
                        isHitTestVisible: !root.map.enableInteraction
                        place: modelData.place
                        title: words
                        z: pressed ? 1 : 0
                        Accessible.role: Accessible.Button
                        Accessible.name: modelData.title
                        Accessible.onPressAction: click()
                        onClicked: root.map.Select(modelData)

                        Plate {
                            anchors.fill: parent
                            visible: pin.modelData.isCluster
                            radius: width / 2
                            color: Style.legible(pin.look.fillColor, Style.text, 4.6)
                            rimColor: Style.text
                            rimWidth: 2
                            Label { anchors.centerIn: parent; text: pin.modelData.count; font: Style.label; Accessible.ignored: true }
                        }
                        Icon {
                            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: -size / 12 }
                            visible: !pin.modelData.isCluster
                            name: "place"
                            size: pin.width * 1.3
                            color: Style.legible(pin.look.fillColor, Style.paper, 3)
                        }
                        Plate {
                            id: words
                            anchors { top: parent.bottom; topMargin: 2; horizontalCenter: parent.horizontalCenter }
                            visible: pin.modelData.hasRoom && caption.text !== ""
                            width: caption.width + Style.gapS; height: caption.height + 2
                            radius: 4
                            color: Style.alpha(Style.paper, 0.86)
                            Label {
                                id: caption
                                anchors.centerIn: parent
                                width: Math.min(implicitWidth, 120)
                                horizontalAlignment: Text.AlignHCenter
                                text: pin.modelData.title
                                font: Qt.font({ family: Style.caption.family, pixelSize: 12, weight: Font.DemiBold })
                                maximumLineCount: 2
                                color: Style.ink
                                Accessible.ignored: true
                            }
                        }
                    }
                }
                MapPin { // It only carries the list, and covers the pin that has opened it.
                    enabled: false
                    width: 30; height: 30
                    place: root.map.focusPlace

                    ItemFlyout {
                        id: list
                        contentWidth: 280
                        contentHeight: Math.min(3.5, root.viewModel.flyoutRows.count) * Style.row
                        idleMs: 15000

                        ScrollList {
                            id: results
                            model: root.viewModel.flyoutRows
                            delegate: ListRow {
                                id: row
                                required property CatalogItemLinkViewModel modelData
                                width: results.width
                                implicitHeight: Style.row
                                acceptsPen: false
                                holdsPress: true
                                text: modelData.name
                                details: modelData.itemCountText || modelData.subname
                                trailingIcon: modelData.hasChildren ? "chevron_right" : ""
                                onClicked: { modelData.Show(row); list.close() }
                            }
                        }
                    }
                }
            }
            BoardButton {
                anchors { right: parent.right; top: parent.top; margins: Style.gapS }
                visible: root.map.isUnfocusEnabled
                radius: height / 2
                overPaper: true
                fill: Style.paper
                accessibleName: Res.Get("Catalog.Map.ShowAll")
                onClicked: root.map.Unfocus()
                Icon { anchors.centerIn: parent; name: "zoom_out_map"; color: Style.ink }
            }
            Rectangle {
                anchors.bottom: parent.bottom // the item's menu takes the right corner, or that of the filters
                x: root.isMenuLeft ? parent.width - width : 0
                visible: source.text !== ""
                width: source.width + Style.gapS; height: source.height + 2
                color: Style.alpha(Style.paper, 0.8)
                Label {
                    id: source
                    anchors.centerIn: parent
                    width: Math.min(implicitWidth, frame.width - Style.gapM)
                    text: !streets.hasFailed ? streets.attribution
                        : Res.Get("Catalog.Map.NoTiles") + (streets.attribution === "" ? "" : " " + streets.attribution)
                    font: Qt.font({ family: Style.caption.family, pixelSize: 11, weight: Font.Medium })
                    color: Style.ink
                }
            }
        }
    }
}
