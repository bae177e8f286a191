import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.HelixPlugin3D

// Starts and stops the navigation, in the bottom corner of a scene that its item's menu leaves free.
Item {
    id: root
    required property ItemViewModelBase viewModel
    required property SceneNavigation navigation
    required property string startName
    required property string stopName
    property alias icon: button.icon
    readonly property int gap: 3 // the board's own buttons keep as far from their corners

    x: viewModel.isMenuLeft ? parent.width - width - gap : gap
    y: parent.height - height - gap
    width: Style.touch; height: Style.touch
    // The board scales this item, and the button's own scale answers presses.
    transformOrigin: viewModel.isMenuLeft ? Item.BottomRight : Item.BottomLeft
    Component.onCompleted: navigation.TreatAsButton(root)

    ToggleChromeButton {
        id: button
        buttonTheme: root.viewModel.theme
        isChecked: root.navigation.isEnabled
        accessibleName: isChecked ? root.stopName : root.startName
        command: isChecked ? root.navigation.stopNavigationCommand : root.navigation.startNavigationCommand
    }
}
