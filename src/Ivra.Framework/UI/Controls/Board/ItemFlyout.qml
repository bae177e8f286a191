pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// A panel that opens beside the element it is declared in, inside a board item. It turns and zooms with that, leaves the
// keyboard alone, and closes by choice, not by somebody else's touch. Its content is made when it opens, and fills it:
//
//     ChromeButton { icon: "info"; onClicked: details.toggle()
//         ItemFlyout { id: details; Label { text: root.viewModel.details; wrapMode: Text.Wrap } } }
ItemLayer {
    id: root
    default property Component content
    property Item contentItem
    property real contentWidth: 280
    property real contentHeight: contentItem ? contentItem.implicitHeight : 0
    property int idleMs: 0 // closes it when nobody has touched it for so long; 0 for never

    wantedSize: Qt.size(contentWidth + 2 * Style.gapS, contentHeight + 2 * Style.gapS)
    onIsOpenChanged: if (isOpen) appearing.restart()

    data: [
        Card {
            id: card
            x: root.panel.x; y: root.panel.y
            width: root.panel.width; height: root.panel.height
            radius: Style.radiusControl + Style.gapXS
            color: Style.panelDeep
            border.color: Style.line
            Accessible.role: Accessible.PopupMenu

            PressArea { anchors.fill: parent } // a tap beside the content reaches nothing below
            PointHandler { id: hand }
            Repeater {
                model: root.isOpen ? 1 : 0
                delegate: root.content
                onItemAdded: (index, item) => {
                    root.contentItem = item
                    item.anchors.fill = card
                    item.anchors.margins = Style.gapS
                }
                onItemRemoved: root.contentItem = null
            }
        },
        Timer { running: root.isOpen && root.idleMs > 0 && !hand.active; interval: root.idleMs; onTriggered: root.close() },
        NumberAnimation { id: appearing; target: card; property: "opacity"; from: 0; to: 1; duration: Style.quick }
    ]
}
