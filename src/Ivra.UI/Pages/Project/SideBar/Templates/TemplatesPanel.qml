pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

BarPage {
    id: root
    required property TemplatesPanelViewModel viewModel
    // It begins at its end, where the notes are, until somebody scrolls or folds.
    property bool followsEnd: true
    readonly property real end: Math.max(0, contentHeight - height)

    onEndChanged: if (followsEnd) contentY = end
    onMovementStarted: followsEnd = false

    Repeater {
        model: root.viewModel.actionGroups

        Column {
            id: group
            required property ActionGroupViewModel modelData
            width: root.inner

            ListRow {
                width: parent.width
                font: Style.label
                icon: picture.hasPicture ? " " : group.modelData.glyph
                text: group.modelData.key
                trailingIcon: group.modelData.isExpanded ? "expand_less" : "expand_more"
                command: group.modelData.expandCommand
                onClicked: root.followsEnd = false

                ImageEx { id: picture; x: Style.gapM; width: Style.icon; height: parent.height; source: group.modelData.icon }
            }
            Flow {
                width: parent.width

                Repeater {
                    model: group.modelData.isExpanded ? group.modelData.actions : null

                    Pressable {
                        id: tile
                        required property CreateTemplateActionViewModel modelData
                        readonly property int across: modelData.maxSize > 56 ? 2 : modelData.maxSize > 45 ? 3 : 4
                        width: Math.floor(root.inner / across)
                        height: modelData.maxSize + 12
                        accessibleName: modelData.name
                        command: modelData.actionCommand
                        commandParameter: tile
                        Component.onCompleted: modelData.LoadPreview()

                        Rectangle { anchors.fill: preview; visible: !preview.hasPicture; radius: Style.gapXS; color: tile.modelData.roundColor }
                        MaskedImage {
                            id: preview
                            anchors.centerIn: parent
                            width: tile.modelData.maxSize; height: width
                            stretch: ImageEx.Uniform
                            radius: Style.gapXS
                            mask: tile.modelData.uiMask
                            imageSource: tile.modelData.preview
                        }
                    }
                }
            }
        }
    }
    Notice { width: root.inner; topPadding: Style.gapL; visible: root.viewModel.actionGroups.count === 0; text: Res.Get("ProjectPage.Templates.Empty") }
}
