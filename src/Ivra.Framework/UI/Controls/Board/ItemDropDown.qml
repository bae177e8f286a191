pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// One out of a list, inside a board item.
DropDownField {
    id: root
    property alias staysInItem: flyout.staysInItem

    overPaper: true
    acceptsPen: false
    holdsPress: true
    isOpen: flyout.isOpen
    onClicked: if (model.length > 0) flyout.toggle()

    ItemFlyout {
        id: flyout
        contentWidth: Math.max(root.width, 200) - 2 * Style.gapS
        contentHeight: Math.min(7.5, root.model.length) * (root.model[0]?.details ? Style.row : Style.touch)
        idleMs: 15000
        endsTyping: true

        DropDownList {
            model: root.model
            textRole: root.textRole
            chosenIndex: root.currentIndex
            Component.onCompleted: positionViewAtIndex(root.currentIndex, ListView.Center)
            onChosen: index => { flyout.close(); root.chosen(index) }
        }
    }
}
