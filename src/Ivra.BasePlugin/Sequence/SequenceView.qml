pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI
import Ivra.Slides

ItemView {
    id: root
    required property SequenceViewModel viewModel

    isInitialized: picture.isCurrent
    castsShadow: !picture.isSeeThrough

    TurningImage {
        id: picture
        objectName: "picture"
        anchors.fill: parent
        radius: root.cornerRadius
        source: root.viewModel.picture
        onShownChanged: if (isCurrent && !hasFailed) root.viewModel.FollowShape(aspectRatio)
        onIsCurrentChanged: hotspots.appear()
        Component.onCompleted: hotspots.appear()
    }
    Rectangle { anchors.fill: parent; visible: picture.hasFailed; radius: root.cornerRadius; color: Style.paperWash }
    Notice {
        anchors.centerIn: parent
        width: parent.width - 2 * Style.gapM
        visible: picture.hasFailed
        overPaper: true
        isError: true
        text: Res.Get("Image.CannotBeShown")
        advice: Res.Get("Image.CannotBeShown.Advice")
    }
    PoisView {
        id: hotspots

        // Only over their own picture.
        function appear() {
            fading.stop()
            const isThere = picture.isCurrent && !picture.hasFailed
            opacity = isThere && root.viewModel.isRenderOnly ? 1 : 0
            if (isThere) fading.start()
        }

        anchors.fill: parent
        visible: opacity > 0
        slide: root.viewModel.currentSlide

        SequentialAnimation {
            id: fading
            PauseAnimation { duration: 150 }
            NumberAnimation { target: hotspots; property: "opacity"; to: 1; duration: 250 }
        }
    }

    Item {
        id: overlay
        anchors.fill: parent
        Component.onCompleted: root.viewModel.TreatAsOverlay(overlay)

        SmoothGradient {
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            height: Math.min(parent.height, controls.height + Style.gapXL)
            visible: controls.visible
            theme: root.viewModel.theme
            radius: root.cornerRadius
        }
        Column {
            id: controls
            x: root.viewModel.leftShortcutActionsLength
            y: root.height - height - Style.gapXS
            width: Math.max(0, root.width - x - root.viewModel.rightShortcutActionsLength)
            visible: width > Style.touch

            Item {
                anchors.horizontalCenter: parent.horizontalCenter
                width: layers.width * layers.scale
                height: visible ? layers.height * layers.scale : 0
                visible: root.viewModel.layers.length > 1

                Row {
                    id: layers
                    scale: Math.min(1, controls.width / Math.max(1, width))
                    transformOrigin: Item.TopLeft
                    spacing: Style.gapS

                    Repeater {
                        model: root.viewModel.layers
                        BoardButton {
                            id: layer
                            required property int index
                            required property string modelData
                            readonly property bool isActive: index === root.viewModel.layerIndex

                            width: name.width + 2 * Style.gapM
                            fill: Style.legible(root.viewModel.theme.darkColor, Style.text, 4.6)
                            accessibleName: modelData
                            onClicked: root.viewModel.ActivateLayer(index)

                            Label { id: name; anchors.centerIn: parent; width: Math.min(implicitWidth, 240); text: layer.modelData; font: Style.label }
                            Rectangle {
                                anchors { bottom: parent.bottom; bottomMargin: 7; horizontalCenter: parent.horizontalCenter }
                                visible: layer.isActive
                                width: name.width; height: 3; radius: 1.5
                                color: Style.legible(root.viewModel.theme.lightAccentColor, layer.fill, 4.6)
                            }
                        }
                    }
                }
            }
            SliderEx {
                objectName: "turn"
                width: parent.width
                visible: root.viewModel.indexMaximum > 0
                accessibleName: Res.Get("Sequence.Turn")
                maximum: root.viewModel.indexMaximum
                step: 1
                value: root.viewModel.index
                onMoved: value => root.viewModel.Turn(value)
            }
        }
    }
}
