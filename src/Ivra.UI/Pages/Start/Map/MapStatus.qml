import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// In place of the universes: that they are being read, or that there are none. Most are there before anything shows.
Item {
    id: root
    required property UniverseItemsPageBase viewModel

    Timer { id: patience; interval: Style.slow; running: true }
    Column {
        anchors.centerIn: parent
        visible: !root.viewModel.isLoaded && !patience.running
        width: 360
        spacing: Style.gapM

        Progress { width: parent.width; value: root.viewModel.progress }
        Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; text: Res.Get("Loading"); color: Style.textSoft }
    }
    Notice {
        anchors.centerIn: parent
        visible: root.viewModel.isLoaded && !root.viewModel.hasUniverses
        width: Math.min(root.width, 584)
        icon: "layers"
        text: Res.Get("StartPage.NoUniverses")
    }
}
