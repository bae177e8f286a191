pragma ComponentBehavior: Bound
import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

ScrollArea {
    id: root
    required property CompositeFilterViewModel viewModel
    signal used

    implicitHeight: Math.min(360, members.height)
    contentHeight: members.height

    Column {
        id: members
        width: root.width
        spacing: Style.gapM

        Repeater {
            model: root.viewModel.filters
            Column {
                id: member
                required property FilterViewModelBase modelData
                width: members.width
                spacing: Style.gapXS
                Label { width: parent.width; text: member.modelData.name; font: Style.label; color: Style.textSoft }
                FilterHost {
                    width: parent.width
                    height: implicitHeight
                    viewModel: member.modelData
                    isInGroup: true
                    onUsed: root.used()
                }
            }
        }
    }
}
