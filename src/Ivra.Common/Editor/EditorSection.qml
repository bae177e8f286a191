import QtQuick
import Ivra.Framework.UI

// A titled part of the editor's properties pane.
Column {
    id: root
    property alias title: heading.text
    property bool overPaper: false // the pane tells which surface it is

    spacing: Style.gapM

    Label { id: heading; width: parent.width; visible: text !== ""; font: Style.label; color: root.overPaper ? Style.ink : Style.text; wrapMode: Text.Wrap }
}
