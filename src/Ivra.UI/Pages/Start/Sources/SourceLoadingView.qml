import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// In place of a source's tiles: that they are coming. Most come before anything here shows.
Item {
    id: root
    required property SourceViewModel viewModel
    readonly property BackgroundUpdatableSourceViewModel cloud: viewModel as BackgroundUpdatableSourceViewModel

    Timer { id: patience; interval: Style.slow; running: true }
    Column {
        anchors { centerIn: parent; verticalCenterOffset: -Style.gapPage }
        visible: !patience.running
        width: 360
        spacing: Style.gapM

        Progress { width: parent.width; value: root.cloud?.loadingProgress ?? -1 }
        Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; text: root.cloud?.isUpdating ? root.cloud.loadingInfo : Res.Get("Loading"); color: Style.textSoft }
        Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; text: root.cloud?.loadingDetails ?? ""; font: Style.caption; color: Style.textSoft }
    }
}
