pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.ActivitiesPlugin

ActivityBoard {
    id: root
    required property NotesActivityViewModel viewModel

    activity: viewModel
    isEmpty: viewModel.notes.count === 0

    ActivityTiles {
        id: tiles
        objectName: "authors"
        magnification: root.magnification
        tile: 104
        squareness: 1
        model: root.viewModel.notes

        delegate: Item {
            id: place
            required property NoteViewModel modelData
            width: tiles.cellWidth
            height: tiles.cellHeight

            // All notes of one person. A tap lays them out.
            BoardButton {
                id: tile
                anchors.centerIn: parent
                width: 96
                height: 96
                scale: tiles.zoom * (pressed ? pressedScale : 1)
                radius: Style.radiusItem
                fill: place.modelData.color
                overPaper: true
                accessibleName: place.modelData.userName
                command: place.modelData.createNotesActivitySheetCommand
                commandParameter: tile

                Label {
                    anchors { horizontalCenter: parent.horizontalCenter; top: parent.top; topMargin: Style.gapS }
                    text: place.modelData.noteCount
                    font: Style.title
                    color: Style.ink
                }
                Label {
                    anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 6 }
                    horizontalAlignment: Text.AlignHCenter
                    wrapMode: Text.Wrap
                    maximumLineCount: 2
                    text: place.modelData.userName
                    font: Style.caption
                    color: Style.ink
                }
            }
        }
    }
}
