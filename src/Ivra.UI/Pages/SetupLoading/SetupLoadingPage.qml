import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// Most starts are over before anything here shows.
Item {
    required property SetupLoadingPageViewModel viewModel

    Timer { interval: Style.slow; running: true; onTriggered: sign.active = true }
    Loader {
        id: sign
        anchors.centerIn: parent
        active: false
        sourceComponent: Column {
            spacing: Style.gapXL
            NumberAnimation on opacity { from: 0; to: 1; duration: Style.slow }
            Image { anchors.horizontalCenter: parent.horizontalCenter; source: "qrc:/Ivra/Framework/UI/Style/mark.svg"; sourceSize { width: 112; height: 112 } }
            Progress {}
        }
    }
}
