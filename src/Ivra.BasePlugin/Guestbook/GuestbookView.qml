pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Shapes
import Ivra.BasePlugin
import Ivra.Framework.UI

ItemView {
    id: root
    required property GuestbookViewModel viewModel
    readonly property bool hasFailed: book.openingState === ImageEx.Error

    isInitialized: !viewModel.isLoadingPage && (book.hasPicture || hasFailed)

    // A page's place in the book.
    component PagePlace: QtObject {
        required property rect part
        readonly property real x: part.x * root.width
        readonly property real width: part.width * root.width
        readonly property real centre: x + width / 2
    }
    PagePlace { id: left; part: root.viewModel.leftPage }
    PagePlace { id: right; part: root.viewModel.rightPage }

    // Along the bottom of a page, clear of the item's own buttons in the corners. The board sets its scale, so a row
    // that is too long for its page has one of its own.
    component PageButtons: Item {
        id: buttons
        default property alias content: row.data
        required property PagePlace place
        x: place.centre - width / 2
        y: root.height - height - Style.gapS
        width: row.width * row.scale
        height: row.height * row.scale
        transformOrigin: Item.Bottom
        Component.onCompleted: root.viewModel.TreatAsPageButton(buttons)

        Row { id: row; scale: Math.min(1, buttons.place.width / Math.max(1, width)); transformOrigin: Item.TopLeft }
    }

    ImageEx {
        id: book
        anchors.fill: parent
        stretch: ImageEx.Fill
        radius: root.cornerRadius
        isCached: false
        source: root.viewModel.background
    }
    Rectangle { anchors.fill: parent; visible: root.hasFailed; radius: root.cornerRadius; color: Style.paperWash }
    Notice {
        anchors.horizontalCenter: parent.horizontalCenter
        y: Style.gapM
        visible: root.hasFailed
        overPaper: true
        isError: true
        text: Res.Get("Guestbook.BadBackground")
    }

    GuestbookPageView {
        objectName: "savedPage"
        x: left.x
        width: left.width; height: root.height
        strokes: root.viewModel.currentPage
    }
    AnnotationSite {
        id: writing
        objectName: "writingPage"
        x: right.x
        width: right.width; height: root.height
        Component.onCompleted: root.viewModel.AttachInk(writing)
    }

    Progress {
        x: left.centre - width / 2
        y: (root.height - height) / 2
        width: Math.min(160, left.width / 2)
        overPaper: true
        visible: root.viewModel.isLoadingPage && !patience.running
        Timer { id: patience; running: root.viewModel.isLoadingPage; interval: 300 }
    }
    Plate {
        x: left.centre - width / 2
        y: Style.gapM
        width: damage.width + 2 * Style.gapM
        height: damage.height + 2 * Style.gapM
        scale: Math.min(1, left.width / (width + Style.gapL), root.height / 2 / height)
        transformOrigin: Item.Top
        visible: root.viewModel.isDamaged
        radius: Style.radiusControl
        color: Style.paperWash

        Notice {
            id: damage
            anchors.centerIn: parent
            width: 320
            overPaper: true
            isError: true
            text: Res.Get("Guestbook.DamagedPage")
            advice: Res.Get("Guestbook.DamagedPage.Advice")
        }
    }

    PageButtons {
        place: left
        visible: root.viewModel.pageCount > 0

        ChromeButton {
            buttonTheme: root.viewModel.theme
            icon: "chevron_left"
            accessibleName: Res.Get("Guestbook.Previous")
            command: root.viewModel.previousAnnotationCommand
        }
        Item {
            width: number.width + 2 * Style.gapM
            height: Style.touch

            Plate { anchors { fill: parent; margins: Style.gapS }  radius: height / 2; color: Style.paperWash } // on any background
            Label {
                id: number
                anchors.centerIn: parent
                text: Res.Format("Guestbook.PageOf", [root.viewModel.index + 1, root.viewModel.pageCount])
                font: Style.label
                color: Style.inkSoft
            }
        }
        ChromeButton {
            buttonTheme: root.viewModel.theme
            icon: "chevron_right"
            accessibleName: Res.Get("Guestbook.Next")
            command: root.viewModel.nextAnnotationCommand
        }
        Item { width: Style.gapM; height: 1 }
        ChromeButton {
            id: remover
            property real held: 0
            property bool isSpent: true // one press removes one page, however long it lasts
            readonly property bool isHeld: pressed && !isSpent

            buttonTheme: root.viewModel.theme
            icon: "delete"
            accessibleName: Res.Get("Guestbook.Remove")
            holdsPress: false
            isLongPressEnabled: true
            longPressDurationMs: 2000
            onPressedChanged: if (pressed) isSpent = false
            onLongPress: {
                if (isSpent) return
                isSpent = true
                if (root.viewModel.removePageCommand.enabled) root.viewModel.removePageCommand.Execute()
            }
            onClicked: if (!isSpent) hint.open()
            onIsHeldChanged: held = 0
            Connections { // to another page, which nobody means to remove
                target: root.viewModel
                function onCurrentPageChanged() { remover.isSpent = true }
            }

            NumberAnimation { target: remover; property: "held"; running: remover.isHeld; from: 0; to: 1; duration: remover.longPressDurationMs }
            Shape { // how long to hold it
                anchors.fill: parent
                visible: remover.isHeld
                ShapePath {
                    strokeColor: Style.danger
                    strokeWidth: 5
                    fillColor: "transparent"
                    capStyle: ShapePath.RoundCap
                    PathAngleArc { centerX: remover.width / 2; centerY: remover.height / 2; radiusX: remover.width / 2; radiusY: radiusX; startAngle: -90; sweepAngle: 360 * remover.held }
                }
            }
            ItemFlyout {
                id: hint
                contentWidth: 220
                idleMs: 2500
                Label { text: Res.Get("Guestbook.Remove.Hint"); font: Style.label; wrapMode: Text.Wrap }
            }
        }
    }
    PageButtons {
        place: right
        visible: root.viewModel.hasAnnotation

        ChromeButton {
            buttonTheme: root.viewModel.theme
            highlight: true
            innerWidth: 48
            icon: root.viewModel.keepsPages ? "save" : "check"
            accessibleName: Res.Get(root.viewModel.keepsPages ? "Guestbook.Save" : "Guestbook.Done")
            command: root.viewModel.saveAnnotationCommand
        }
    }
}
