pragma ComponentBehavior: Bound
import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// What a catalogue has found, below a header that may have a picture.
Item {
    id: root
    required property CatalogResultsViewModel viewModel
    property real cornerRadius
    property real buttonsWidth // what the item's own buttons cover of the upper right corner
    property alias isMenuLeft: map.isMenuLeft
    readonly property ResultsLook look: viewModel.look
    readonly property bool isReady: !viewModel.isMap || !viewModel.map.isRenderOnly || map.isReady // only a picture waits for the streets
    readonly property bool hasHeader: !look.header.isEmpty && !viewModel.isMap

    Item {
        width: parent.width; height: 120
        visible: root.hasHeader
        ImageEx {
            anchors.fill: parent
            source: root.look.header
            stretch: ImageEx.UniformToFill
            radius: root.cornerRadius
        }
        Rectangle {
            anchors { fill: parent; bottomMargin: -1 }
            gradient: Gradient {
                GradientStop { position: 0; color: Style.alpha(root.look.headerGradientColor, 0.1) }
                GradientStop { position: 0.5; color: Style.alpha(root.look.headerGradientColor, 0.5) }
                GradientStop { position: 1; color: root.look.headerGradientColor }
            }
        }
    }
    Item {
        id: header
        x: Style.gapM; y: root.hasHeader ? 48 : Style.gapS
        width: parent.width - x - root.buttonsWidth; height: 56

        BoardButton {
            id: back
            anchors.verticalCenter: parent.verticalCenter
            visible: root.viewModel.hasParent
            radius: height / 2
            overPaper: root.look.isLight
            accessibleName: Res.Get("Catalog.Back")
            command: root.viewModel.backCommand
            Icon { anchors.centerIn: parent; name: "arrow_back"; color: root.look.titleColor }
        }
        Column {
            anchors {
                left: back.visible ? back.right : parent.left; leftMargin: back.visible ? Style.gapS : 0
                right: discover.visible ? discover.left : parent.right; rightMargin: discover.visible ? Style.gapM : 0
                verticalCenter: parent.verticalCenter
            }
            Label { width: parent.width; objectName: "resultsTitle"; text: root.viewModel.name; font: Style.heading; color: root.look.titleColor }
            Label { width: parent.width; visible: text !== ""; text: root.viewModel.subtitle; font: Style.caption; color: root.look.subtitleColor }
        }
        BoardButton {
            id: discover
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            visible: root.viewModel.hasContent
            width: discoverText.implicitWidth + 2 * Style.gapM
            radius: height / 2
            overPaper: root.look.isLight
            fill: Style.alpha(root.look.textColor, 0.14)
            accessibleName: root.viewModel.discoverCommandLabel
            command: root.viewModel.discoverCommand
            commandParameter: discover
            Label { id: discoverText; anchors.centerIn: parent; text: root.viewModel.discoverCommandLabel; font: Style.action; color: root.look.textColor; Accessible.ignored: true }
        }
    }
    Label {
        id: description
        anchors { left: header.left; right: header.right; rightMargin: Style.gapM - root.buttonsWidth; top: header.bottom }
        visible: text !== "" && !root.viewModel.isMap
        text: root.viewModel.description
        font: Style.label
        color: root.look.textColor
        wrapMode: Text.Wrap
        maximumLineCount: 3
    }
    Item {
        id: place
        x: Style.gapS
        y: description.visible ? description.y + description.height + Style.gapS : header.y + header.height + Style.gapXS
        width: parent.width - 2 * x; height: parent.height - y - Style.gapS

        ScrollGrid {
            id: grid
            // The more there are, the smaller they get, as long as a finger can tell them apart.
            readonly property int columns: Math.max(4, Math.min(5, Math.ceil(Math.sqrt(root.viewModel.resultsCount) + 1)))
            anchors.fill: parent
            visible: !root.viewModel.isMap && root.viewModel.canDisplayResults
            overPaper: root.look.isLight
            cellWidth: Math.floor(width / columns)
            cellHeight: cellWidth
            model: root.viewModel.rows

            delegate: Item {
                id: cell
                required property CatalogItemLinkViewModel modelData
                width: grid.cellWidth; height: grid.cellHeight
                Component.onCompleted: modelData.Load()

                ViewHost {
                    anchors { fill: parent; margins: Style.gapXS }
                    content: cell.modelData.tile
                }
            }
        }
        Notice {
            anchors.centerIn: parent
            visible: !root.viewModel.isMap && !root.viewModel.canDisplayResults
            overPaper: root.look.isLight
            icon: root.viewModel.resultsCount > 0 ? "filter_alt" : "search_off"
            text: root.viewModel.informationText
        }
        CatalogMap {
            id: map
            anchors.fill: parent
            visible: root.viewModel.isMap
            viewModel: root.viewModel
        }
    }
}
