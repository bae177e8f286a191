pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// One month, on a dark panel. Its days are buttons of their own, each for any finger.
Column {
    id: root
    required property DatePickerViewModel viewModel
    signal chosen(int index)

    component Step: RepeatButton {
        property alias icon: glyph.name
        property int months
        acceptsPen: true
        radius: height / 2
        onStepped: root.viewModel.Turn(repeats > 8 ? 5 * months : months) // a year of birth is many steps away
        Icon { id: glyph; anchors.centerIn: parent }
    }

    Row {
        Step { icon: "first_page"; months: -12; accessibleName: Res.Get("Form.Calendar.PreviousYear") }
        Step { icon: "chevron_left"; months: -1; accessibleName: Res.Get("Form.Calendar.PreviousMonth") }
        Label {
            objectName: "month"
            width: 3 * Style.touch; height: Style.touch
            horizontalAlignment: Text.AlignHCenter
            verticalAlignment: Text.AlignVCenter
            text: root.viewModel.monthText
            font: Style.label
            fontSizeMode: Text.HorizontalFit
        }
        Step { icon: "chevron_right"; months: 1; accessibleName: Res.Get("Form.Calendar.NextMonth") }
        Step { icon: "last_page"; months: 12; accessibleName: Res.Get("Form.Calendar.NextYear") }
    }
    Row {
        Repeater {
            model: root.viewModel.weekdays
            Label {
                required property string modelData
                width: Style.touch; height: 28
                horizontalAlignment: Text.AlignHCenter
                text: modelData
                font: Style.caption
                color: Style.textSoft
            }
        }
    }
    Grid {
        columns: 7
        Repeater {
            model: 42
            BoardButton {
                id: day
                required property int index
                readonly property var date: root.viewModel.days[index]
                acceptsPen: true
                inset: 3
                radius: height / 2
                fill: date.isChosen ? Style.accent : "transparent"
                rimColor: date.isToday ? Style.text : "transparent"
                rimWidth: 1.5
                accessibleName: date.name
                onClicked: root.chosen(index)
                Label { anchors.centerIn: parent; text: day.date.day; font: Style.action; color: day.date.isOutside ? Style.textSoft : Style.text }
            }
        }
    }
}
