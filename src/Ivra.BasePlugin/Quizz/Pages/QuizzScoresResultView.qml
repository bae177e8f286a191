pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

Column {
    id: root
    required property QuizzScoresResultPageViewModel viewModel
    required property QuizzLook colors

    spacing: Style.gapL

    Label {
        objectName: "content"
        width: parent.width
        visible: text !== ""
        horizontalAlignment: Text.AlignHCenter
        text: root.viewModel.content
        color: root.colors.text
        wrapMode: Text.Wrap
        elide: Text.ElideNone
    }
    Repeater {
        model: root.viewModel.document ? 1 : 0
        QuizzDocumentTile { anchors.horizontalCenter: parent?.horizontalCenter; document: root.viewModel.document }
    }
}
