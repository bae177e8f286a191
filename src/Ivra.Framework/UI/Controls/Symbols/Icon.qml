pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// `name` is a name of the icon font ("search"), a code point of icons.tsv, or path data on a 24 x 24 grid.
Item {
    id: root
    property string name
    property alias glyphOrPath: root.name
    property string fallback: "circle" // for a code point that the table lacks
    property bool stretchPath: false // a path fills the icon; one that leaves the grid always does
    property int size: Style.icon
    property color color: Style.text
    readonly property string glyph: Icons.GlyphOf(name, fallback)
    readonly property string pathString: Icons.PathOf(name)
    readonly property string meaning: glyph.replace(/_/g, " ") // names a button that has no better name

    implicitWidth: size
    implicitHeight: size

    Label {
        anchors.centerIn: parent
        text: root.glyph
        font: Qt.font({ family: Style.iconFamily, pixelSize: Math.max(1, root.size) })
        color: root.color
        renderTypeQuality: Text.HighRenderTypeQuality
        Accessible.ignored: true
    }
    Repeater {
        model: root.pathString !== "" ? 1 : 0
        IconPath { width: root.width; height: root.height; pathString: root.pathString; stretch: root.stretchPath; color: root.color }
    }
}
