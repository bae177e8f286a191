pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.Common
import Ivra.Slides
import Ivra.SlideshowPlugin

// All slides as thumbnails: in a square where that leaves them large enough, else in rows that scroll.
Rectangle {
    id: root
    required property SlideshowViewModel player
    readonly property real smallestCell: 154
    // The item's own buttons lie in its corners. A small item has no room to spare.
    readonly property real strip: height > 6 * Style.control ? Style.control : Style.gapS
    readonly property real room: height - 2 * strip
    readonly property int side: Math.max(1, Math.ceil(Math.sqrt(player.slideCount))) // of the square
    readonly property int columns: Math.min(side, Math.max(2, Math.floor(grid.width / smallestCell)))
    readonly property bool isLong: player.slideCount > 60 // too many to fling to the last
    readonly property real above: (grid.contentY - grid.originY) / grid.cellHeight // rows
    readonly property int firstShown: Math.floor(above) * columns
    readonly property int lastShown: Math.ceil(above + grid.height / grid.cellHeight) * columns - 1

    objectName: "slideSelector"
    color: Style.alpha(player.theme.darkDarkColor, 1)
    onFirstShownChanged: rest.restart()
    onLastShownChanged: rest.restart()

    Timer { id: rest; running: true; interval: 250; onTriggered: root.player.LoadSlides(root.firstShown, root.lastShown) }
    ScrollGrid {
        id: grid
        readonly property bool keepsTouch: contentHeight > height + 1

        anchors.verticalCenter: parent.verticalCenter
        x: Style.gapS
        width: root.width - x - (root.isLong ? Style.touch : Style.gapS)
        height: Math.min(root.room, cellHeight * Math.ceil(count / root.columns))
        cellWidth: Math.max(1, Math.floor(width / root.columns))
        cellHeight: Math.max(1, Math.floor(root.room / root.side), Math.min(cellWidth * 0.6, 100))
        model: root.player.slideCount
        Component.onCompleted: positionViewAtIndex(root.player.index, GridView.Center)

        delegate: BoardButton {
            id: link
            required property int index
            readonly property SlideViewModel slide: root.player.SlideAt(index)

            width: grid.cellWidth
            height: grid.cellHeight
            inset: Style.gapXS
            radius: Style.radiusItem
            fill: index === root.player.index ? root.player.theme.lightColor : Style.wash
            accessibleName: Res.Format("Slideshow.Page", [slide.pageLabel])
            onClicked: root.player.ChooseSlide(index, ShowSource.Of(link))

            ImageEx {
                readonly property bool isSideways: root.player.rotation % 180 !== 0

                anchors.centerIn: parent
                width: (isSideways ? link.height : link.width) - Style.gapM
                height: (isSideways ? link.width : link.height) - Style.gapM
                rotation: root.player.rotation
                radius: Style.gapXS
                source: link.slide.picture
            }
            Icon { anchors.centerIn: parent; visible: link.slide.cacheError; name: "error_outline"; color: Style.dangerOnDark }
            Rectangle {
                anchors { right: parent.right; bottom: parent.bottom; margins: Style.gapS + Style.gapXS }
                width: Math.max(height, number.width + Style.gapS)
                height: number.height + Style.gapXS
                radius: height / 2
                color: Style.scrim

                Label { id: number; anchors.centerIn: parent; text: link.slide.pageLabel; font: Style.caption }
            }
        }
    }

    // Drags the thin bar of the pages, which is too thin for a finger: from both sides of it.
    PressArea {
        id: bar
        readonly property real handle: Math.max(Style.gapXL, grid.visibleArea.heightRatio * height)
        property int index
        property real finger

        objectName: "pageBar"
        anchors { left: grid.right; leftMargin: -Style.gapM; right: parent.right; top: grid.top; bottom: grid.bottom }
        visible: root.isLong && grid.keepsTouch
        keepsTouch: true
        Accessible.role: Accessible.ScrollBar
        Accessible.name: Res.Get("Slideshow.Menu.Slides")
        onPointed: position => {
            finger = position.y
            const way = Math.max(0, Math.min(1, (position.y - handle / 2) / (height - handle)))
            index = Math.round(way * (root.player.slideCount - 1))
            grid.positionViewAtIndex(index, GridView.Center)
        }

        Plate {
            anchors.right: parent.left
            y: Math.max(0, Math.min(parent.height, bar.finger) - height / 2)
            visible: bar.pressed
            width: name.width + 2 * Style.gapM
            height: Style.touch
            radius: height / 2
            color: Style.night

            Label { id: name; anchors.centerIn: parent; font: Style.action; text: bar.pressed ? Res.Format("Slideshow.Page", [root.player.SlideAt(bar.index).pageLabel]) : "" }
        }
    }
}
