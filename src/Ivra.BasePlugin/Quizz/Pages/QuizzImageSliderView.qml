pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// A slider between two pictures. A tap on one of them is a step towards it.
Column {
    id: root
    required property QuizzImageSliderPageViewModel viewModel
    required property QuizzLook colors
    readonly property real pictureWidth: Math.min(340, (width - spacing) / 2)

    component End: BoardButton {
        id: end
        property alias picture: image.source
        property string name
        width: root.pictureWidth; height: 190
        acceptsPen: true
        overPaper: !root.colors.dark
        fill: root.viewModel.showImageDecorations || !image.hasPicture ? root.colors.card : "transparent"
        accessibleName: name
        ImageEx { id: image; anchors { fill: parent; margins: root.viewModel.showImageDecorations ? 10 : 0 } isCached: false; radius: Style.radiusItem }
        Icon { anchors.centerIn: parent; visible: !image.hasPicture; name: "image"; size: Style.iconLarge; color: root.colors.softText }
    }

    spacing: Style.gapM

    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: root.spacing
        End { objectName: "left"; picture: root.viewModel.leftVisual; name: root.viewModel.minLabel; onClicked: root.viewModel.StepLeft() }
        End { objectName: "right"; picture: root.viewModel.rightVisual; name: root.viewModel.maxLabel; onClicked: root.viewModel.StepRight() }
    }
    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 2 * root.pictureWidth + root.spacing
        height: Math.max(leftName.height, rightName.height)
        Label { id: leftName; width: root.pictureWidth; horizontalAlignment: Text.AlignHCenter; text: root.viewModel.minLabel; color: root.colors.text; wrapMode: Text.Wrap; elide: Text.ElideNone }
        Label { id: rightName; x: parent.width - width; width: root.pictureWidth; horizontalAlignment: Text.AlignHCenter; text: root.viewModel.maxLabel; color: root.colors.text; wrapMode: Text.Wrap; elide: Text.ElideNone }
    }
    QuizzSlider { anchors.horizontalCenter: parent.horizontalCenter; width: 2 * root.pictureWidth + root.spacing; viewModel: root.viewModel; colors: root.colors }
}
