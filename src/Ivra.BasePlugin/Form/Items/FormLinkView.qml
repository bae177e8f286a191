pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// A wide button: the preview, the name, and what was answered behind it.
BoardButton {
    id: root
    required property FormLinkViewModel viewModel
    required property FormLook colors
    readonly property var link: viewModel.link

    implicitHeight: Math.max(72, texts.implicitHeight + 2 * Style.gapM)
    acceptsPen: true
    enabled: viewModel.hasItem
    fill: Style.legible(colors.theme.baseColor, Style.text, 4.6)
    accessibleName: viewModel.name
    onClicked: viewModel.Show(root)

    Picture {
        id: preview
        x: Style.gapS; y: Style.gapS
        width: visible ? height : 0; height: Math.min(parent.height, 88) - 2 * Style.gapS
        visible: root.link.hasPreview
        source: root.link.preview
    }
    Column {
        id: texts
        anchors { left: preview.right; leftMargin: Style.gapM; right: arrow.left; verticalCenter: parent.verticalCenter }
        spacing: Style.gapXS
        Label { width: parent.width; text: root.viewModel.name; font: Style.action; wrapMode: Text.Wrap }
        Repeater {
            model: root.viewModel.labels
            Label {
                required property FormLabelViewModel modelData
                width: texts.width
                visible: modelData.isVisible
                text: modelData.label
                font: Style.label
                wrapMode: Text.Wrap
            }
        }
    }
    Icon { id: arrow; anchors { right: parent.right; rightMargin: Style.gapM; verticalCenter: parent.verticalCenter } name: "open_in_new" }
}
