pragma ComponentBehavior: Bound
import QtQuick
import Ivra.ActivitiesPlugin

ActivityBoard {
    id: root
    required property VotesActivityViewModel viewModel

    activity: viewModel
    isEmpty: viewModel.choices.count === 0
    instructionIcon: "how_to_vote"

    ActivityTiles {
        id: tiles
        objectName: "choices"
        magnification: root.magnification
        tile: 150
        model: root.viewModel.choices

        delegate: Item {
            id: place
            required property VoteChoiceViewModel modelData
            width: tiles.cellWidth
            height: tiles.cellHeight

            VoteTile {
                anchors.centerIn: parent
                scale: tiles.zoom
                choice: place.modelData
                onDetailsWanted: details.toggle(place.modelData)
            }
        }
    }
    VoteDetails { id: details }
}
