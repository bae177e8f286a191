pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Common
import Ivra.Framework.UI

// It has one size, and is scaled to the item's: so a pinch lays nothing out.
ItemView {
    id: root
    required property TimerViewModel viewModel
    readonly property bool isRunning: viewModel.state === TimerViewModel.Running
    readonly property bool isEditing: viewModel.state === TimerViewModel.Editing
    readonly property bool hasEnded: viewModel.state === TimerViewModel.Ticked

    color: hasEnded ? Style.danger : Style.legible(viewModel.theme.darkDarkColor, Style.text, 12)
    isInitialized: true

    FrameAnimation { running: root.isRunning; onTriggered: root.viewModel.ShowTime() }

    component TimePart: Item {
        property string text
        property int least // in seconds: what has not come so far is dimmed
        property bool isLast: false

        width: isLast ? 82 : 96
        height: digits.height
        opacity: root.hasEnded || root.viewModel.ellapsedTime >= least ? 1 : 0.5
        TimerDigits { id: digits; x: 44 + digitWidth - width; text: parent.text } // a third one stands before the two
        Label { x: 92 - width / 2; visible: !parent.isLast; text: ":"; font: Style.display }
    }
    component StepButton: RepeatButton {
        id: step
        property int seconds
        property string part

        width: 88
        fill: Style.wash
        accessibleName: Res.Format(seconds > 0 ? "Timer.More" : "Timer.Less", [part])
        onStepped: root.viewModel.editDurationCommand.Execute(seconds)
        Icon { anchors.centerIn: parent; name: step.seconds > 0 ? "add" : "remove" }
    }
    component StepRow: Row {
        property int sign: 1
        x: clock.x
        visible: root.isEditing
        spacing: Style.gapS
        StepButton { seconds: 3600 * parent.sign; part: Res.Get("Timer.Hours") }
        StepButton { seconds: 60 * parent.sign; part: Res.Get("Timer.Minutes") }
        StepButton { seconds: parent.sign; part: Res.Get("Timer.Seconds") }
    }

    TabFence {
        width: 426
        height: 240
        scale: root.width / width
        transformOrigin: Item.TopLeft

        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 14
            visible: root.viewModel.isCountdown && !root.isEditing
            text: root.viewModel.duration
            font: Style.label
            color: Style.textSoft
        }
        Row {
            id: clock
            x: 49
            y: root.isEditing ? 55 : 42
            TimePart { text: root.viewModel.hours; least: 3600 }
            TimePart { text: root.viewModel.minutes; least: 60 }
            TimePart { text: root.viewModel.seconds; least: 1; isLast: true }
            Row {
                y: 31
                visible: !root.isEditing
                Label { text: ","; font: Style.heading; color: Style.textSoft }
                TimerDigits { text: root.viewModel.milliseconds; font: Style.heading; color: Style.textSoft }
            }
        }
        BoardButton { // the digits themselves, as long as nothing has run
            anchors.fill: clock
            visible: root.viewModel.isCountdown && !root.isEditing
            enabled: !root.viewModel.hasEllapsedTime
            accessibleName: Res.Get("Timer.Edit")
            command: root.viewModel.editModeCommand
        }
        StepRow { y: 8 }
        StepRow { y: 122; sign: -1 }

        Rectangle {
            x: 49; y: 130
            visible: !root.isEditing
            width: 328; height: 6; radius: 3
            color: Style.track
            Rectangle { width: parent.width * root.viewModel.progress; height: 6; radius: 3; color: root.hasEnded ? Style.text : Style.legible(root.viewModel.theme.lightAccentColor, root.color, 4.6) }
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 176
            spacing: Style.gapL
            ChromeButton {
                buttonTheme: root.viewModel.theme
                icon: "replay"
                accessibleName: Res.Get("Timer.Reset")
                enabled: root.viewModel.hasEllapsedTime
                command: root.viewModel.resetCommand
            }
            ChromeButton {
                buttonTheme: root.viewModel.theme
                highlight: true
                innerWidth: 48
                icon: root.hasEnded ? "notifications_off" : root.isRunning ? "pause" : "play_arrow"
                accessibleName: Res.Get(root.hasEnded ? "Timer.Silence" : root.isRunning ? "Timer.Pause" : "Timer.Start")
                command: root.viewModel.playPauseCommand
            }
            ChromeButton {
                visible: root.viewModel.isCountdown
                buttonTheme: root.viewModel.theme
                icon: root.isEditing ? "check" : "edit"
                accessibleName: Res.Get(root.isEditing ? "Timer.EditDone" : "Timer.Edit")
                command: root.viewModel.editModeCommand
            }
        }
    }
}
