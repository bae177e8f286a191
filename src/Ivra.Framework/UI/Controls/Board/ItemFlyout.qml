pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// A panel that opens beside the element it is declared in, inside a board item or in a bar. It turns and zooms with that,
// leaves others their keyboard, and closes by choice, not by somebody else's touch. Its content is made when it opens, and
// fills it:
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
    Keys.onEscapePressed: close()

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
            UseWatch { id: watch; onUsed: if (idle.running) idle.restart() }
            Repeater {
                model: root.isOpen ? 1 : 0
                delegate: root.content
                onItemAdded: (index, item) => {
                    root.contentItem = item
                    item.anchors.fill = card
                    item.anchors.margins = Style.gapS
                    if (root.hasKeyboard) item.forceActiveFocus()
                }
                onItemRemoved: root.contentItem = null
            }
        },
        Timer { id: idle; running: root.isOpen && root.idleMs > 0 && !watch.isTouched; interval: root.idleMs; onTriggered: root.close() },
        NumberAnimation { id: appearing; target: card; property: "opacity"; from: 0; to: 1; duration: Style.quick }
    ]
}
