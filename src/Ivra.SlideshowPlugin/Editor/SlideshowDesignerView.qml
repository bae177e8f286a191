pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.Slides
import Ivra.SlideshowPlugin

Item {
    id: root
    required property SlideshowDesignerViewModel viewModel

    Rectangle { anchors.fill: parent; visible: !page.hasPicture; radius: Style.radiusItem; color: Style.paperWash }
    ImageEx { id: page; objectName: "page"; anchors.fill: parent; radius: Style.radiusItem; source: root.viewModel.currentSlideImage; isCached: false }
    PoisView { anchors.fill: parent; slide: root.viewModel.currentSlide; frameTheme: root.viewModel.theme }
    Progress { objectName: "waiting"; anchors.centerIn: parent; visible: !page.hasPicture && root.viewModel.failure === ""; overPaper: true }
    Notice {
        objectName: "failure"
        anchors.centerIn: parent
        width: Math.min(360, parent.width - 2 * Style.gapM)
        visible: root.viewModel.failure !== ""
        isError: true
        overPaper: true
        text: root.viewModel.failure
    }
    Repeater {
        model: root.viewModel.commands ? 1 : 0
        // Twice as large as on the board: the surface is drawn smaller than that.
        SlideshowCommandsControl { width: root.width / 2; height: root.height / 2; scale: 2; transformOrigin: Item.TopLeft; commands: root.viewModel.commands }
    }
    Item {
        id: place
        CommandMenu { id: menu }
    }
    Connections {
        target: root.viewModel
        function onMenuRequested(position, entries) {
            const point = root.mapFromItem(null, position.x * root.Window.width, position.y * root.Window.height)
            place.x = point.x; place.y = point.y
            menu.show(entries)
        }
    }
}
