pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Common
import Ivra.Framework.UI

// It has one size, and is scaled to the item's: so a pinch lays nothing out.
ItemView {
    id: root
    required property ProductSheetViewModel viewModel
    readonly property var theme: viewModel.theme
    readonly property color panel: Style.legible(theme.darkColor, Style.text, 7)
    readonly property real besideMenu: Style.row // what the item's own button needs at the bottom

    color: Style.legible(theme.darkDarkColor, Style.text, 12)
    isInitialized: viewModel.isInitialized

    TabFence {
        id: sheet
        readonly property bool hasTiles: root.viewModel.items.count > 0
        width: 1050
        height: 600
        scale: root.width / width
        transformOrigin: Item.TopLeft

        Column {
            id: titles
            x: Style.gapXL; y: Style.gapL
            width: parent.width - 2 * x - 2 * Style.row // the item's own buttons lie on its right

            Label { width: parent.width; text: root.viewModel.name; font: Style.title }
            Label { width: parent.width; visible: text !== ""; text: root.viewModel.subname; color: Style.textSoft }
        }

        Rectangle {
            id: data
            readonly property bool isUnderMenu: root.viewModel.isMenuLeft || !sheet.hasTiles
            x: Style.gapL
            anchors { top: titles.bottom; topMargin: Style.gapM; bottom: parent.bottom; bottomMargin: isUnderMenu ? root.besideMenu : Style.gapL }
            width: sheet.hasTiles ? parent.width - 2 * x - Style.gapM - links.width : parent.width - 2 * x
            radius: Style.radiusControl
            color: root.panel

            Notice {
                anchors.centerIn: parent
                width: parent.width - 2 * Style.gapL
                visible: root.viewModel.infos.count === 0
                text: Res.Get("ProductSheet.NoInfos")
            }
            ScrollArea {
                anchors { fill: parent; margins: Style.gapS }
                contentHeight: rows.height

                Column {
                    id: rows
                    width: parent.width

                    Repeater {
                        model: root.viewModel.infos
                        BoardButton {
                            id: row
                            required property ProductSheetInfoViewModel modelData
                            required property int index

                            width: rows.width
                            height: Math.max(Style.row, texts.height + 2 * Style.gapS)
                            enabled: modelData.hasDetails
                            opacity: 1
                            accessibleName: modelData.label
                            onClicked: details.toggle()
                            Component.onCompleted: if (modelData.disableExport) root.viewModel.KeepOutOfPictures(row, details)

                            Rectangle { visible: row.index > 0; x: Style.gapM; width: parent.width - 2 * x; height: 1; antialiasing: true; color: Style.line }
                            Column {
                                id: texts
                                x: Style.gapM
                                anchors.verticalCenter: parent.verticalCenter
                                width: parent.width - 2 * x - (row.modelData.hasDetails ? Style.touch : 0)

                                Label { width: parent.width; text: row.modelData.label; font: Style.caption; color: Style.textSoft; wrapMode: Text.Wrap }
                                Label { width: parent.width; text: row.modelData.value; color: Style.legible(row.modelData.color, root.panel, 4.6); wrapMode: Text.Wrap }
                            }
                            Icon {
                                anchors { right: parent.right; rightMargin: Style.gapM; verticalCenter: parent.verticalCenter }
                                visible: row.modelData.hasDetails
                                name: row.modelData.detailsGlyph
                            }
                            ItemFlyout {
                                id: details
                                contentWidth: 380
                                contentHeight: Math.min(320, contentItem ? contentItem.implicitHeight : 0)
                                staysInItem: true

                                ScrollArea {
                                    implicitHeight: explanation.height
                                    contentHeight: explanation.height

                                    Column {
                                        id: explanation
                                        width: parent.width
                                        spacing: Style.gapXS
                                        padding: Style.gapS

                                        Label { width: parent.width - 2 * Style.gapS; visible: text !== ""; text: row.modelData.detailsTitle; font: Style.action; wrapMode: Text.Wrap }
                                        Label { width: parent.width - 2 * Style.gapS; text: row.modelData.detailsContent; font: Style.label; color: Style.textSoft; wrapMode: Text.Wrap }
                                    }
                                }
                            }
                        }
                    }
                }
            }
        }

        ScrollArea {
            id: links
            anchors { right: parent.right; rightMargin: Style.gapL; top: data.top; bottom: parent.bottom; bottomMargin: data.isUnderMenu ? Style.gapL : root.besideMenu }
            visible: sheet.hasTiles
            width: Math.min(root.viewModel.maxWidth, 560)
            contentHeight: tiles.height

            Flow {
                id: tiles
                readonly property int columns: Math.max(1, Math.floor((links.width + spacing) / (190 + spacing)))
                readonly property real side: (links.width - (columns - 1) * spacing) / columns
                width: links.width
                spacing: Style.gapS

                Repeater {
                    model: root.viewModel.items
                    ItemLink {
                        id: tile
                        required property ProductSheetItemLink modelData

                        viewModel: modelData
                        width: tiles.side; height: tiles.side * 0.72
                        acceptsPen: true
                        holdsPress: true
                        icon: modelData.hasExtensionIcon && !showsPicture ? modelData.extensionIcon || "folder" : ""
                        onClicked: modelData.Show(tile)
                    }
                }
            }
        }
    }
}
