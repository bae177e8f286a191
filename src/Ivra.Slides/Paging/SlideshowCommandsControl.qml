pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.Slides

// The previous and next buttons. It fills what it pages, and takes no press beside them.
Item {
    id: root
    required property SlideshowCommands commands
    readonly property int position: commands.position

    // The board fades and scales it: a pair about the point where the two meet, a lone one about its edge.
    component Place: Item {
        id: place
        required property bool isNext

        width: button.width
        height: button.height
        x: {
            if (root.position === SlideshowCommands.Bottom) return root.width / 2 - (isNext ? 0 : width)
            const isRight = root.position === SlideshowCommands.LeftAndRight ? isNext : root.position === SlideshowCommands.Right
            return isRight ? root.width - width : 0
        }
        y: {
            if (root.position === SlideshowCommands.Bottom) return root.height - height
            if (root.position === SlideshowCommands.LeftAndRight) return (root.height - height) / 2
            return root.height / 2 - (isNext ? height : 0)
        }
        transformOrigin: {
            if (root.position === SlideshowCommands.Bottom) return isNext ? Item.BottomLeft : Item.BottomRight
            if (root.position === SlideshowCommands.Left) return isNext ? Item.BottomLeft : Item.TopLeft
            if (root.position === SlideshowCommands.Right) return isNext ? Item.BottomRight : Item.TopRight
            return isNext ? Item.Right : Item.Left
        }
        Component.onCompleted: root.commands.ApplyVisualBehavior(place)

        // The board fades this to a shade of itself, in which a plain button would be lost on a white page: so the disc
        // lies on another, and the arrow is drawn in bold.
        Plate { anchors { fill: parent; margins: button.inset }  radius: width / 2; color: Style.night }
        ChromeButton {
            id: button
            innerWidth: root.commands.showSolidButtons ? 48 : 40
            scalableMargin: Style.gapS
            icon: place.isNext ? "chevron_right" : "chevron_left"
            buttonTheme: root.commands.theme
            accessibleName: Res.Get(place.isNext ? "Slideshow.Next" : "Slideshow.Previous")
            command: place.isNext ? root.commands.nextCommand : root.commands.previousCommand

            Repeater {
                model: [-1, 1]
                Icon {
                    required property int modelData
                    anchors { centerIn: parent; horizontalCenterOffset: modelData * 0.7 }
                    size: button.innerWidth * 0.68
                    name: button.icon
                    color: button.foregroundColor
                }
            }
        }
    }

    Place { isNext: false }
    Place { isNext: true }
}
