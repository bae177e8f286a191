pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// A universe with a title, a headline and a badge in each upper corner, of which all but the title may be missing.
Tile {
    id: root
    required property MapUniverseViewModel viewModel
    readonly property var corners: [viewModel.topLeftCorner, viewModel.topRightCorner]
    readonly property int badges: corners.filter(corner => corner.text !== "").length

    name: viewModel.title
    subname: viewModel.headline
    picture: viewModel.universe.previewOrIcon
    icon: viewModel.topLeftCorner.text === "" ? "layers" : ""
    command: viewModel.universe.mainCommand
    Accessible.description: [subname, ...corners.map(corner => corner.text)].filter(text => text !== "").join(", ")
    Component.onCompleted: viewModel.universe.OnShown()
    Keys.forwardTo: [menu]

    Repeater {
        model: root.corners

        Rectangle {
            id: badge
            required property var modelData
            required property int index
            // What shines through a translucent colour is dark, so that the text has one colour to stand out from.
            readonly property color ground: Style.mix(Style.night, Style.alpha(modelData.color, 1), modelData.color.a)

            x: index === 0 ? Style.gapS : root.width - width - Style.gapS
            y: Style.gapS
            visible: modelData.text !== ""
            width: Math.min(text.implicitWidth + Style.gapM, (root.width - Style.gapS) / root.badges - Style.gapS)
            height: 28
            radius: height / 2
            color: ground

            Label {
                id: text
                anchors { fill: parent; leftMargin: Style.gapS; rightMargin: Style.gapS }
                horizontalAlignment: Text.AlignHCenter
                verticalAlignment: Text.AlignVCenter
                text: badge.modelData.text
                font: Style.caption
                color: Colors.Contrast(Style.text, badge.ground) >= 4.5 ? Style.text : Style.legible(Style.ink, badge.ground, 4.5)
            }
        }
    }
    ContextMenu { id: menu; button: root; onRequested: show(root.viewModel.universe.MenuEntries()) }
}
