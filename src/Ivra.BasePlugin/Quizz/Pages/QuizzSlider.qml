pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// With a mark for each place, as long as they can be told apart.
SliderEx {
    id: root
    required property QuizzSliderPageViewModelBase viewModel
    required property QuizzLook colors
    readonly property real places: (maximum - minimum) / step

    implicitHeight: Style.control
    overPaper: true // its thumb takes the colour
    color: colors.accent
    trackColor: colors.edge
    accessibleName: viewModel.label
    minimum: viewModel.minimum
    maximum: viewModel.maximum
    step: viewModel.stepSize
    value: viewModel.currentValue
    onMoved: value => viewModel.MoveTo(value)
    onClicked: viewModel.MoveTo(value) // for an answer where the thumb stands already

    Repeater {
        model: root.places > 0 && root.places <= 20 ? Math.ceil(root.places) + 1 : 0
        Rectangle {
            required property int index
            z: -1
            x: 14 + (root.width - 28) * Math.min(1, index / root.places) - 1
            y: root.height / 2 - 12
            width: 3; height: 24; radius: 1.5
            color: root.colors.edge
        }
    }
}
