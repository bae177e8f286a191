pragma ComponentBehavior: Bound
import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

Item {
    id: root
    required property RegionFilterViewModel viewModel

    implicitHeight: 330

    Label {
        id: chosen
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        font: Style.action
        text: root.viewModel.selectedRegion || Res.Get("Catalog.SelectRegion")
        color: root.viewModel.selectedRegion === "" ? Style.textSoft : Style.text
    }
    OutlineMap {
        anchors { fill: parent; topMargin: chosen.height + Style.gapS }
        box: Qt.size(592, 562)
        strokeThickness: 2
        strokeColor: Style.panelDeep

        Repeater {
            model: root.viewModel.regions
            OutlineArea {
                required property var modelData
                readonly property bool isChosen: modelData.name === root.viewModel.selectedRegion
                outline: modelData.outline
                selected: isChosen
                fill: isChosen ? Style.glow : Style.mix(Style.panelDeep, Style.text, pressed ? 0.4 : 0.22)
                acceptsPen: false
                holdsPress: true
                Accessible.role: Accessible.Button
                Accessible.name: modelData.name
                Accessible.selected: isChosen
                Accessible.onPressAction: click()
                onClicked: root.viewModel.ToggleRegion(modelData.name)
            }
        }
    }
}
