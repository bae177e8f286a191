pragma ComponentBehavior: Bound
import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

Item {
    id: root
    required property RangeFilterViewModel viewModel
    readonly property bool hasMin: !viewModel.isTextMaxOnly
    readonly property bool hasMax: !viewModel.isTextMinOnly
    readonly property bool hasSlider: hasMin && hasMax
    signal used

    implicitHeight: !viewModel.isRangeEnabled ? Style.touch : Style.control + (hasSlider ? Style.gapS + Style.touch : 0)

    component Bound: FieldFrame {
        id: field
        property bool isMax
        property string shown
        property string draft
        readonly property bool isTyped: !root.viewModel.isRangeSelectorOnly

        height: Style.control
        active: box.isFocused
        BoardTextBox {
            id: box
            anchors { fill: parent; leftMargin: Style.gapM; rightMargin: Style.gapM }
            clip: true
            enabled: field.isTyped
            enableFocusByTouch: field.isTyped
            verticalAlignment: Text.AlignVCenter
            color: Style.text
            caretPosition: root.viewModel.CaretPosition(field.draft)
            text: isFocused ? field.draft : field.shown
            accessibleName: root.viewModel.name + " – " + Res.Get(field.isMax ? "Catalog.UpTo" : "Catalog.From")
            onEdited: text => {
                if (root.viewModel.IsNumber(text)) field.draft = text
                else PropertyWriter.Write(box, "text", field.draft)
                root.used()
            }
            onIsFocusedChanged: isFocused ? field.draft = root.viewModel.EditorText(field.isMax)
                                          : root.viewModel.SetText(field.isMax, field.draft)
        }
    }
    Label {
        anchors.fill: parent
        visible: !root.viewModel.isRangeEnabled
        verticalAlignment: Text.AlignVCenter
        horizontalAlignment: Text.AlignHCenter
        text: root.viewModel.uniqueValueText
    }
    Item {
        width: parent.width; height: Style.control
        visible: root.viewModel.isRangeEnabled

        Bound {
            visible: root.hasMin
            width: root.hasSlider ? (parent.width - Style.gapM) / 2 : parent.width
            shown: root.viewModel.minValueText
        }
        Bound {
            visible: root.hasMax
            anchors.right: parent.right
            width: root.hasSlider ? (parent.width - Style.gapM) / 2 : parent.width
            isMax: true
            shown: root.viewModel.maxValueText
        }
    }
    RangeSlider {
        anchors.bottom: parent.bottom
        width: parent.width
        visible: root.viewModel.isRangeEnabled && root.hasSlider
        minimum: root.viewModel.minValue
        maximum: root.viewModel.maxValue
        minValue: root.viewModel.selectedMinValue
        maxValue: root.viewModel.selectedMaxValue
        name: root.viewModel.name
        onMinMoved: value => root.viewModel.MoveMin(value)
        onMaxMoved: value => root.viewModel.MoveMax(value)
        onSettled: root.viewModel.UpdateSelectedValues()
    }
}
