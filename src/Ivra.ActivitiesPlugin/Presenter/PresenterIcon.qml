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

    PresenterPicker { id: picker; action: root.action }

    Icon { visible: !picker.isPresented; size: root.width; name: root.action.icon; color: root.color }
    Label {
        anchors.centerIn: parent
        width: 1.6 * root.width
        visible: picker.isPresented
        horizontalAlignment: Text.AlignHCenter
        text: picker.shortName
        font: Style.label
        fontSizeMode: Text.HorizontalFit
        color: root.color
    }

    ItemFlyout {
        id: flyout
        readonly property bool wanted: picker.isOpen
        onWantedChanged: wanted ? open() : close()
        onIsOpenChanged: if (!isOpen) picker.Close()
        contentWidth: 320
        contentHeight: picker.isPresented ? 180 : Math.min(420, 100 + 56 * picker.people.count)

        UserSelector { picker: picker }
    }
}
