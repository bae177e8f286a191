import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// One card in the middle of the stage, and one step at a time on it.
Item {
    id: root
    required property TutorialPageViewModel viewModel

    Card {
        anchors.centerIn: parent
        width: Math.min(1200, root.width - 2 * Style.gapPage)
        height: Math.min(680, root.height - 2 * Style.gapXL)
        radius: Style.radiusDialog
        elevation: Style.floating

        ViewHost { anchors.fill: parent; initialProperties: ({ viewModel: root.viewModel }); address: root.viewModel.stepView }
    }
}
