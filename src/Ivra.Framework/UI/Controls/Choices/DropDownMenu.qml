import QtQuick
import Ivra.Framework.UI

Flyout {
    id: root
    property alias model: list.model // see DropDownList
    property alias textRole: list.textRole
    property alias currentIndex: list.chosenIndex
    signal chosen(int index)

    contentWidth: 280
    contentHeight: Math.min(list.contentHeight, list.mostHeight)
    onAboutToShow: {
        list.currentIndex = -1 // the ring of the keyboard shows from the first arrow key on
        list.positionViewAtIndex(currentIndex, ListView.Contain)
    }

    DropDownList {
        id: list
        anchors.fill: parent
        focus: true
        onContentYChanged: root.keepOpen()
        onChosen: index => { root.close(); root.chosen(index) }
    }
}
