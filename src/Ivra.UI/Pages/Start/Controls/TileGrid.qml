pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// Any number of tiles. Only the rows that show exist, and their tiles are made a few a frame.
ScrollList {
    id: root
    required property TileRows rows
    required property url tileView // has a `viewModel` and an `entrance`
    property bool isCentred: false
    property bool hasScrolled: false
    property int entered: 0 // tiles of the first screenful, which alone is animated
    property real busyUntil

    signal nextTurn

    function hasTime(): bool {
        if (!turn.running) {
            busyUntil = Date.now() + 4
            turn.start()
        }
        return Date.now() < busyUntil
    }

    // A ListView forgets its top margin whenever its size or its rows change.
    function showTop() {
        const hasTileKeyboard = activeFocus && Window.activeFocusItem !== root
        if (!hasScrolled && !dragging && !hasTileKeyboard) contentY = originY - topMargin
    }

    model: born.running ? null : rows.rows
    spacing: Style.gapS
    bottomMargin: Style.gapXL
    cacheBuffer: 0
    currentIndex: -1
    onWidthChanged: if (!born.running) rows.Fit(width, spacing)
    onTopMarginChanged: showTop()
    onContentYChanged: showTop()
    onOriginYChanged: showTop()
    onMovementStarted: hasScrolled = true

    // Its rows come a moment after the view around it: both at once would take longer than a frame.
    Timer { id: born; interval: 1; running: true; onTriggered: { root.rows.Fit(root.width, root.spacing); root.showTop() } }
    Timer { id: entering; interval: 1000; running: true }
    Timer { id: turn; interval: 1; onTriggered: root.nextTurn() }
    Connections {
        target: root.rows.rows
        function onModelReset() { root.entered = 0; root.hasScrolled = false; entering.restart() }
    }

    delegate: Item {
        id: row
        required property TileRow modelData
        required property int index
        readonly property size tileSize: modelData.tileSize

        width: root.width
        height: line.y + tileSize.height

        Label {
            id: heading
            width: parent.width
            topPadding: row.index > 0 ? Style.gapXL - Style.gapS : 0
            horizontalAlignment: root.isCentred ? Text.AlignHCenter : Text.AlignLeft
            text: row.modelData.heading
            font: Style.heading
        }
        Row {
            id: line
            x: root.isCentred ? (row.width - width) / 2 : 0
            y: heading.text === "" ? 0 : heading.height + Style.gapM
            spacing: root.spacing

            Repeater {
                model: row.modelData.tiles

                ViewHost {
                    id: slot
                    required property QtObject modelData

                    function fill() {
                        if (address !== "" || !root.hasTime()) return
                        initialProperties = { entrance: entering.running && !root.hasScrolled ? ++root.entered : 0 }
                        content = root.rows.ViewOf(modelData, root.tileView)
                    }

                    width: row.tileSize.width
                    height: row.tileSize.height
                    Component.onCompleted: fill()

                    Connections { target: root; function onNextTurn() { slot.fill() } }
                }
            }
        }
    }
}
