pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// An item's shortcuts: the first around the origin, the others from there towards the item's middle.
Item {
    id: root
    required property ItemInstanceViewModel viewModel
    property real shift: 0 // how far it has left its corner to stay on the board
    readonly property int direction: viewModel.menuCorner === Qt.BottomLeftCorner ? 1 : -1

    Binding {
        target: root.viewModel
        property: "currentShortcutWidth"
        value: root.viewModel.menu.shortcutActions.count * Style.touch + Math.round(root.shift)
        restoreMode: Binding.RestoreNone
    }

    Repeater {
        model: root.viewModel.menu.shortcutActions

        ToggleChromeButton {
            id: button
            required property MenuAction modelData
            required property int index

            x: root.direction * index * Style.touch - width / 2
            y: -height / 2
            // A button outlives this menu by a turn of the event loop, in which the item's look may change.
            buttonTheme: root?.viewModel.theme ?? null
            hasBackground: root?.viewModel.hasButtonChrome ?? false
            inverse: root?.viewModel.lightButtonChrome ?? false
            enabled: modelData.isEnabled
            isChecked: modelData.isToggle && modelData.isChecked
            accessibleName: modelData.label
            Accessible.checkable: modelData.isToggle
            onClicked: root.viewModel.menu.Invoke(modelData, button)

            ActionIcon { action: button.modelData; color: button.foregroundColor; size: button.hasBackground ? 20 : 28 }
        }
    }
}
