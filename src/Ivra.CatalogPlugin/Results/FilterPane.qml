pragma ComponentBehavior: Bound
import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// The filters' entries. Each opens its controls beside it, and tells what is chosen there.
Item {
    id: root
    required property CatalogViewModel viewModel
    property real cornerRadius
    readonly property color fill: Style.mix(Style.paper, viewModel.theme.baseColor, 0.06)
    readonly property color accent: Style.legible(viewModel.theme.baseColor, fill, 4.6)

    Rectangle { anchors.fill: parent; radius: root.cornerRadius; color: root.fill }
    Rectangle { x: parent.width / 2; width: parent.width / 2; height: parent.height; color: root.fill; antialiasing: true } // only the outer corners are round

    Label {
        id: title
        x: Style.gapM; y: Style.gapS
        width: (reset.visible ? reset.x : parent.width - Style.gapM) - x
        height: Style.touch
        verticalAlignment: Text.AlignVCenter
        text: root.viewModel.name
        font: Style.heading
        color: Style.ink
    }
    BoardButton {
        id: reset
        anchors { right: parent.right; rightMargin: Style.gapS; verticalCenter: title.verticalCenter }
        visible: root.viewModel.hasSelection
        radius: height / 2
        overPaper: true
        accessibleName: Res.Get("Catalog.ResetFilters")
        command: root.viewModel.resetAllFiltersCommand
        Icon { anchors.centerIn: parent; name: "filter_alt_off"; color: root.accent }
    }
    ScrollList {
        anchors { fill: parent; topMargin: title.y + title.height; margins: Style.gapS }
        overPaper: true
        model: root.viewModel.filtersFlatten
        spacing: 2

        delegate: ListRow {
            id: entry
            required property FilterViewModelBase modelData

            width: ListView.view.width
            implicitHeight: details === "" ? Style.touch : 58
            overPaper: true
            acceptsPen: false
            holdsPress: true
            icon: modelData.glyph
            text: modelData.name
            details: modelData.selectionSummary.trim()
            fill: panel.isOpen ? Style.paperChosen : "transparent"
            trailingIcon: panel.isOpen ? "expand_less" : "chevron_right"
            onClicked: panel.toggle()

            ItemFlyout {
                id: panel
                property bool isTypedOn: false

                contentWidth: entry.width - 2 * Style.gapS
                idleMs: isTypedOn ? 0 : 15000
                onIsOpenChanged: if (!isOpen) isTypedOn = false

                FilterHost {
                    viewModel: entry.modelData
                    onUsed: root.viewModel.KeepAlive()
                    onFinished: panel.close()
                    onHasKeyboardChanged: panel.isTypedOn = hasKeyboard
                }
            }
        }
    }
}
