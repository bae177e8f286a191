import QtQuick
import Ivra.BasePlugin
import Ivra.Common
import Ivra.Framework.UI

ItemView {
    id: root
    required property ScaleRulerViewModel viewModel
    readonly property color bar: Style.legible(viewModel.theme.darkDarkColor, Style.text, 12)

    color: Style.legible(viewModel.color, Style.text, 7)
    isInitialized: true

    // Not scaled: a longer ruler shows more marks.
    GraduationView {
        width: parent.width
        height: 42 * page.scale
        rulerSize: root.viewModel.rulerSize
        color: Style.text
        fontFamily: Style.label.family
    }
    TabFence {
        id: page
        width: 630
        height: 90
        scale: root.width / width
        transformOrigin: Item.TopLeft

        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            height: 42
            verticalAlignment: Text.AlignVCenter
            visible: !root.viewModel.isOnPlan
            text: Res.Get("ScaleRuler.PutOnPlan")
            font: Style.label
        }
        Rectangle { y: 42; width: parent.width; height: 48; radius: root.cornerRadius / Math.max(0.01, page.scale); color: root.bar }
        Rectangle { y: 42; width: parent.width; height: 24; color: root.bar } // only the lower corners are round
        ItemDropDown {
            x: Style.gapS; y: 44
            width: 110; height: 44
            placeholder: Res.Get("ScaleRuler.Format")
            enabled: root.viewModel.formats.length > 1
            model: root.viewModel.formats
            currentIndex: model.indexOf(root.viewModel.selectedFormat)
            onChosen: index => root.viewModel.SelectFormat(index)
        }
        ItemDropDown {
            x: 126; y: 44
            width: 200; height: 44
            visible: root.viewModel.scales.length > 1
            placeholder: Res.Get("ScaleRuler.Scale")
            model: root.viewModel.scales
            currentIndex: model.indexOf(root.viewModel.selectedScale)
            onChosen: index => root.viewModel.SelectScale(index)
        }
        Row {
            x: parent.width - width - Style.gapS; y: 42
            BoardButton {
                accessibleName: Res.Get("ScaleRuler.DecreaseAdjustment")
                command: root.viewModel.decreaseAdjustment
                Icon { anchors.centerIn: parent; name: "remove" }
            }
            Label {
                width: 76; height: 48
                horizontalAlignment: Text.AlignHCenter
                verticalAlignment: Text.AlignVCenter
                text: root.viewModel.adjustmentString
                font: Style.action
            }
            BoardButton {
                accessibleName: Res.Get("ScaleRuler.IncreaseAdjustment")
                command: root.viewModel.increaseAdjustment
                Icon { anchors.centerIn: parent; name: "add" }
            }
        }
    }
}
