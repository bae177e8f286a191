pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// A field that opens a calendar within the form.
BoardButton {
    id: root
    required property DatePickerViewModel viewModel
    required property FormLook colors

    implicitHeight: Style.control
    acceptsPen: true
    pressedScale: 1
    overPaper: !colors.dark
    accessibleName: viewModel.text
    Accessible.description: viewModel.dateText
    onClicked: { viewModel.Open(); calendar.toggle() }

    FieldFrame { anchors.fill: parent; overPaper: root.overPaper; color: root.colors.field; edge: root.colors.edge; accent: root.colors.accent; active: calendar.isOpen }
    Label {
        anchors { left: parent.left; leftMargin: Style.gapM; right: icon.left; verticalCenter: parent.verticalCenter }
        text: root.viewModel.dateText || root.viewModel.placeholderText
        color: root.viewModel.dateText === "" ? root.colors.softText : root.colors.text
    }
    Icon {
        id: icon
        anchors { right: parent.right; rightMargin: Style.gapM; verticalCenter: parent.verticalCenter }
        name: "today"
        color: root.colors.softText
    }
    ItemFlyout {
        id: calendar
        staysInItem: true
        contentWidth: 7 * Style.touch
        contentHeight: 7 * Style.touch + 28
        leastHeight: contentHeight
        idleMs: 30000
        endsTyping: true
        CalendarViewEx {
            viewModel: root.viewModel
            onChosen: index => { calendar.close(); root.viewModel.Choose(index) }
        }
    }
}
