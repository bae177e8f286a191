import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// What is shown, and the way back.
Row {
    id: root
    required property UniverseItemsPageBase viewModel

    height: Style.control
    spacing: Style.gapM

    RoundButton {
        id: back
        visible: root.viewModel.canGoBack
        icon: "arrow_back"
        accessibleName: Res.Get("StartPage.Back")
        command: root.viewModel.backCommand
    }
    Label {
        width: root.width - x
        anchors.verticalCenter: parent.verticalCenter
        text: root.viewModel.headerText
        font: Style.title
        maximumLineCount: 1
    }
}
