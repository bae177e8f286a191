pragma ComponentBehavior: Bound
import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

// A product on paper: its picture, its name, and what else there is to say.
BoardButton {
    id: root
    required property CatalogItemLinkViewModel viewModel
    property var lines: [viewModel.subname]
    readonly property alias hasPicture: picture.hasPicture
    readonly property alias pictureArea: picture

    overPaper: true
    radius: Style.radiusItem
    fill: Style.paper
    accessibleName: viewModel.name
    onClicked: viewModel.Show(root)

    ImageEx {
        id: picture
        width: parent.width; height: parent.height - texts.height - Style.gapS
        source: root.viewModel.hasIcon ? root.viewModel.icon : root.viewModel.preview
        stretch: root.viewModel.hasIcon ? ImageEx.Uniform : ImageEx.UniformToFill
        radius: Style.radiusItem
    }
    Column {
        id: texts
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Style.gapXS }
        Label { width: parent.width; text: root.viewModel.name; font: Style.label; color: Style.ink; Accessible.ignored: true }
        Repeater {
            model: root.lines.filter(line => line !== "")
            Label { required property string modelData; width: texts.width; text: modelData; font: Style.caption; color: Style.inkSoft }
        }
    }
}
