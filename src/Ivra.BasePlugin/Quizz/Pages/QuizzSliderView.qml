import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

Column {
    id: root
    required property QuizzSliderPageViewModelBase viewModel
    required property QuizzLook colors

    spacing: Style.gapM
    enabled: viewModel.maximum >= viewModel.minimum

    Label { id: longest; visible: false; width: parent.width; text: root.viewModel.longestLabel; font: Style.display; wrapMode: Text.Wrap }
    Label {
        objectName: "currentValue"
        width: parent.width
        height: Math.max(longest.implicitHeight, implicitHeight) // or the slider would jump under the finger
        verticalAlignment: Text.AlignVCenter
        horizontalAlignment: Text.AlignHCenter
        text: root.viewModel.currentValueLabel
        font: Style.display
        color: root.colors.text
        wrapMode: Text.Wrap
        elide: Text.ElideNone
    }
    QuizzSlider { anchors.horizontalCenter: parent.horizontalCenter; width: Math.min(parent.width, 720); viewModel: root.viewModel; colors: root.colors }
    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(parent.width, 720)
        height: Math.max(least.height, most.height)
        Label { id: least; width: parent.width / 2 - Style.gapS; text: root.viewModel.minLabel; color: root.colors.softText; wrapMode: Text.Wrap; elide: Text.ElideNone }
        Label { id: most; x: parent.width / 2 + Style.gapS; width: least.width; horizontalAlignment: Text.AlignRight; text: root.viewModel.maxLabel; color: root.colors.softText; wrapMode: Text.Wrap; elide: Text.ElideNone }
    }
}
