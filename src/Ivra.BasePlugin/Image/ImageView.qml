pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.BasePlugin

// A plain photo is only its picture and a place for ink: all else is made for those that need it.
ItemView {
    id: root
    required property ImageViewModel viewModel
    readonly property bool hasFailed: picture.openingState === ImageEx.Error

    isInitialized: viewModel.isInitialized && (picture.hasPicture || hasFailed)
    castsShadow: !picture.isSeeThrough

    Item {
        readonly property bool isSideways: root.viewModel.rotation % 180 !== 0
        anchors.centerIn: parent
        width: isSideways ? root.height : root.width
        height: isSideways ? root.width : root.height
        rotation: root.viewModel.rotation

        Repeater {
            model: root.viewModel.shadow.isEmpty ? 0 : 1
            ImageEx {
                width: picture.width; height: picture.height
                scale: 1 + 2 * root.viewModel.ShadowMargin()
                stretch: ImageEx.Fill
                source: root.viewModel.shadow
                opacity: picture.hasPicture ? root.viewModel.shadowOpacity : 0
            }
        }
        MaskedImage {
            id: picture
            objectName: "picture"
            isCached: false
            anchors.fill: parent
            stretch: ImageEx.Fill
            radius: root.cornerRadius
            mask: root.viewModel.mask
            imageSource: root.viewModel.imageSource
            onImageOpened: if (hasPicture) root.viewModel.FollowPicture()
        }
    }
    Repeater {
        model: root.viewModel.stickDecoration.isEmpty ? 0 : 1
        MaskedImage {
            objectName: "stickDecoration"
            width: root.width; height: root.height
            stretch: ImageEx.Fill
            radius: root.cornerRadius
            mask: root.viewModel.mask
            imageSource: root.viewModel.stickDecoration
        }
    }
    Repeater {
        model: root.hasFailed ? 1 : 0
        Rectangle {
            width: root.width; height: root.height
            radius: root.cornerRadius
            color: Style.paperWash

            Notice {
                anchors.centerIn: parent
                width: parent.width - 2 * Style.gapM
                overPaper: true
                isError: true
                text: Res.Get("Image.CannotBeShown")
                advice: Res.Get("Image.CannotBeShown.Advice")
            }
        }
    }
    Repeater {
        model: root.viewModel.writing ? 1 : 0
        ItemTextBox {
            readonly property bool isInShape: root.viewModel.mask !== ""
            readonly property real margin: root.width * (isInShape ? 0.16 : 0.08)
            // Clear of a note's buttons, and of what is printed at its head and along its left.
            readonly property bool isOnForm: root.viewModel.isNote && !isInShape
            x: isOnForm ? root.width * 0.18 : margin
            y: isOnForm ? root.height * 0.22 : margin
            width: root.width - x - margin; height: root.height - 2 * y
            innerVerticalAlignment: isInShape ? Qt.AlignVCenter : Qt.AlignTop
            textAlignment: isInShape ? Text.AlignHCenter : Text.AlignLeft
            font: root.viewModel.isNote ? Style.heading : Style.body
            innerMinWidth: root.viewModel.isNote ? 190 : 480
            innerMaxWidth: root.viewModel.isNote ? noteWidth : pageWidth(800, Math.max(1, 1.4 * width / height))
            writing: root.viewModel.writing
        }
    }
    AnnotationSite {
        id: ink
        anchors.fill: parent
        mask: root.viewModel.rotation === 0 ? root.viewModel.mask : ""
        Component.onCompleted: root.viewModel.AttachInk(ink)
    }
    Repeater {
        model: root.viewModel.canAdd ? 1 : 0
        AddButton { viewModel: root.viewModel; accessibleName: Res.Get("Image.Add") }
    }
}
