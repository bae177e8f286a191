import QtQuick
import Ivra.Common
import Ivra.Framework.UI

// The plus in the bottom corner of a note that its menu leaves free. It shows the next of the pad: see
// ItemViewModelBase::AddCommand.
Item {
    id: root
    required property ItemViewModelBase viewModel
    property alias accessibleName: button.accessibleName

    y: parent.height - height
    width: button.width
    height: button.height
    x: viewModel.isMenuLeft ? parent.width - width : 0
    // The board scales this item, and the button's own scale answers presses.
    transformOrigin: viewModel.isMenuLeft ? Item.BottomRight : Item.BottomLeft
    Component.onCompleted: viewModel.TreatAsItemButton(root)

    ChromeButton {
        id: button
        icon: "add"
        hasBackground: false
        baseColor: Style.alpha(root.viewModel.theme.darkDarkColor, 0.6)
        command: root.viewModel.addCommand
        commandParameter: button
    }
}
