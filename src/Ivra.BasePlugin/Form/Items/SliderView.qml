import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

Column {
    id: root
    required property SliderViewModel viewModel
    required property FormLook colors

    Label {
        objectName: "sliderText"
        anchors.horizontalCenter: parent.horizontalCenter
        text: root.viewModel.stringValue
        font: Style.heading
        color: root.colors.text
    }
    SliderEx {
        width: parent.width
        overPaper: !root.colors.dark
        color: root.colors.accent
        trackColor: Style.mix(root.colors.background, root.colors.text, 0.2)
        accessibleName: root.viewModel.text
        minimum: root.viewModel.minValue
        maximum: root.viewModel.maxValue
        step: root.viewModel.frequency
        value: root.viewModel.value
        onMoved: value => root.viewModel.MoveTo(value)
        onClicked: root.viewModel.MoveTo(value) // without an answer, the thumb may stand where it is wanted
    }
    Item {
        width: parent.width
        height: least.height
        Label { id: least; width: parent.width / 2; text: root.viewModel.minText; font: Style.caption; color: root.colors.softText }
        Label { x: parent.width / 2; width: x; horizontalAlignment: Text.AlignRight; text: root.viewModel.maxText; font: Style.caption; color: root.colors.softText }
    }
}
