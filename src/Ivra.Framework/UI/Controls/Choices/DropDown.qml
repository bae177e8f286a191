import QtQuick
import Ivra.Framework.UI

// One out of a list, on pages and in dialogs. Inside a board item, take ItemDropDown.
DropDownField {
    id: root
    isOpen: menu.visible
    onClicked: if (model.length > 0) menu.toggle()
    onCancelled: menu.close()
    onVisibleChanged: menu.close()

    DropDownMenu {
        id: menu
        width: Math.max(root.width, 200)
        model: root.model
        textRole: root.textRole
        currentIndex: root.currentIndex
        onChosen: index => root.chosen(index)
    }
}
