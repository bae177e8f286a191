import QtQuick
import Ivra.Framework.UI
import Ivra.UI.Editor

// One item, drawn by its kind's own view or by its picture.
Item {
    id: root
    required property ItemDesignerViewModel viewModel
    property real seenScale: 1 // on the screen: the surface is smaller than the board for which it stands
    readonly property bool hasOwnView: own.address !== "" && own.failure === ""

    Rectangle { anchors.fill: parent; visible: !root.hasOwnView && !picture.hasPicture; radius: root.viewModel.cornerRadius; color: Style.paperWash }
    ViewHost { id: own; anchors.fill: parent; content: root.viewModel.extensionView }
    ImageEx {
        id: picture
        anchors.fill: parent
        visible: !root.hasOwnView
        source: root.viewModel.imageSource
        stretch: root.viewModel.cornerRadius === 0 ? ImageEx.UniformToFill : ImageEx.Uniform
        radius: root.viewModel.cornerRadius
        isCached: false
        onImageOpened: if (openingState === ImageEx.Error) root.viewModel.OnPictureFailed()
    }
    Column {
        anchors.centerIn: parent
        width: 240
        scale: Math.min(1 / root.seenScale, (parent.width - Style.gapL) / width, (parent.height - Style.gapL) / Math.max(1, height))
        visible: !root.hasOwnView && !picture.hasPicture
        spacing: Style.gapM

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: root.viewModel.failure !== "" ? "error_outline" : root.viewModel.icon
            size: Style.iconLarge
            color: root.viewModel.failure !== "" ? Style.danger : Style.inkSoft
        }
        Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap; maximumLineCount: 2; text: root.viewModel.name; color: Style.ink }
        Label { objectName: "failure"; width: parent.width; visible: text !== ""; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap; maximumLineCount: 6; text: root.viewModel.failure; font: Style.caption; color: Style.inkSoft }
    }
}
