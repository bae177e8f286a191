pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Common
import Ivra.Framework.UI

// The page has one width, and is scaled to the item's: so a pinch lays nothing out.
ItemView {
    id: root
    required property FormViewModel viewModel

    color: viewModel.backgroundColor
    isInitialized: true
    onRoomChanged: if (settling.running) fitting.restart()

    Timer { id: settling; running: true } // The board's bars may still come or go. Later ones change no form.
    FormLook { id: look; theme: root.viewModel.theme; dark: root.viewModel.darkTheme; background: root.viewModel.backgroundColor }
    PointHandler { onActiveChanged: if (active) root.viewModel.StorePendingInput() }
    Connections { target: RowFocus; function onLeaving() { root.viewModel.StorePendingInput() } }

    Picture { anchors.fill: parent; source: root.viewModel.background; radius: root.cornerRadius }
    TabFence {
        id: page
        readonly property real needed: sections.y + sections.contentHeight + Style.gapM + footer.height
        onNeededChanged: fitting.restart()

        Timer { id: fitting; interval: 0; running: true; onTriggered: root.viewModel.FitContent(page.width, page.needed, root.room.height / root.boardScale) }

        width: 600
        height: root.width > 0 ? Math.round(root.height / scale) : 0
        scale: Math.max(1, root.width) / width
        transformOrigin: Item.TopLeft

        FormBand { id: header; width: parent.width; source: root.viewModel.header; background: root.viewModel.backgroundColor; visible: !root.viewModel.header.isEmpty }
        FormBand { id: footer; isFooter: true; y: parent.height - height; width: parent.width; source: root.viewModel.footer; background: root.viewModel.backgroundColor; visible: !root.viewModel.footer.isEmpty }
        Label {
            id: title
            objectName: "title"
            x: Style.gapL
            y: (header.visible ? header.height - height / 2 : 0) + Style.gapM
            width: parent.width - x - 2.5 * Style.touch // the board's buttons lie in that corner
            text: root.viewModel.name
            font: Style.title
            color: Style.legible(root.viewModel.titleColor, root.viewModel.backgroundColor, 4.6)
            wrapMode: Text.Wrap
            maximumLineCount: 2
        }
        Notice {
            anchors.centerIn: parent
            visible: sections.count === 0
            overPaper: !look.dark
            icon: "assignment"
            text: Res.Get("Form.Empty")
        }
        ScrollList {
            id: sections
            objectName: "sections"
            y: title.y + title.height + Style.gapM
            width: parent.width
            height: Math.max(0, parent.height - y - footer.height)
            overPaper: !look.dark
            interactive: contentHeight > height + 1
            cacheBuffer: 900 // a whole page, so that a short form knows its height
            keyNavigationEnabled: false // an arrow would take the keyboard from the field
            model: root.viewModel.visibleItems
            delegate: FormItemFrame {
                required property FormItemViewModelBase modelData
                width: sections.width
                viewModel: modelData
                colors: look
            }
        }
    }
}
