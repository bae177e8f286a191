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
        SlideshowCommandsControl { width: root.width; height: root.height; commands: root.viewModel.commands }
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
