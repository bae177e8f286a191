pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.ActivitiesPlugin

// The look of the button that hands an item to somebody in the audience: their initials, while somebody has it. Its
// picker opens beside it.
Item {
    id: root
    required property var action
    property color color: Style.text

    PresenterPicker { id: holder; action: root.action }

    Icon { visible: !holder.isPresented; size: root.width; name: root.action.icon; color: root.color }
    Label {
        anchors.centerIn: parent
        width: 1.6 * root.width
        visible: holder.isPresented
        horizontalAlignment: Text.AlignHCenter
        text: holder.shortName
        font: Style.label
        fontSizeMode: Text.HorizontalFit
        color: root.color
    }

    ItemFlyout {
        id: flyout
        readonly property bool wanted: holder.isOpen
        onWantedChanged: wanted ? open() : close()
        onIsOpenChanged: if (!isOpen) holder.Close()
        contentWidth: 320
        contentHeight: holder.isPresented ? 180 : Math.min(420, 100 + 56 * holder.people.count)

        UserSelector { picker: holder }
    }
}
