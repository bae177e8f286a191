import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// The latest lines of the log. It follows new ones unless the reader has scrolled up.
Card {
    id: root
    required property ShellViewModel viewModel

    objectName: "logViewer"
    radius: Style.radiusControl
    color: Style.night
    border.color: Style.line

    InputShield { anchors.fill: parent }
    Label { x: Style.gapL; anchors.verticalCenter: close.verticalCenter; text: Res.Get("LogViewer.Title"); font: Style.label }
    RoundButton {
        id: close
        anchors { top: parent.top; right: parent.right; margins: Style.gapXS }
        icon: "close"
        accessibleName: Res.Get("Close")
        hasBackground: false
        onClicked: root.viewModel.displayLogs = false
    }
    ScrollList {
        id: lines
        property bool followsEnd: true

        anchors { top: close.bottom; left: parent.left; right: parent.right; bottom: parent.bottom; margins: Style.gapL; topMargin: 0 }
        spacing: Style.gapXS
        model: root.viewModel.lastLogs
        onMovementEnded: followsEnd = atYEnd
        delegate: Label {
            required property LogEntryViewModel modelData
            width: ListView.view.width - Style.gapM
            text: modelData.text
            wrapMode: Text.Wrap
            font: Style.caption
            color: modelData.isError ? Style.dangerOnDark : modelData.isWarning ? Style.warningOnDark : Style.textSoft
        }
    }
    Connections {
        target: root.viewModel.lastLogs
        function onCountChanged() { follow.start() }
    }
    Timer { id: follow; interval: 1; running: true; onTriggered: if (lines.followsEnd && !lines.moving) lines.positionViewAtEnd() }
}
