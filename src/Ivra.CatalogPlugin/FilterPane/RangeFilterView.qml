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
    readonly property string hint: hasSlider ? "" : viewModel.placeholder // in place of an open bound
    signal used
    signal finished

    function takeFocus() {
        if (hasSlider || !viewModel.isRangeEnabled) return
        if (hasMin) least.edit()
        else most.edit()
    }

    implicitHeight: !viewModel.isRangeEnabled ? Style.touch : Style.control + (hasSlider ? Style.gapS + Style.touch : 0)

    component Bound: FieldFrame {
        id: field
        property bool isMax
        property string shown
        property bool isOpen
        property string draft
        property bool hasTyped: false
        readonly property bool isTyped: !root.viewModel.isRangeSelectorOnly

        function edit() { if (isTyped) box.getFocus() }
        onShownChanged: if (box.isFocused) { draft = root.viewModel.EditorText(isMax); hasTyped = false } // a reset or a thumb came later

        height: Style.control
        active: box.isFocused
        FontMetrics { id: usual; font: Style.body }
        BoardTextBox {
            id: box
            anchors { fill: parent; leftMargin: Style.gapM; rightMargin: Style.gapM }
            enabled: field.isTyped
            enableFocusByTouch: field.isTyped
            textAlignment: root.hint === "" ? Text.AlignHCenter : Text.AlignLeft // so the caret stands at the hint
            verticalAlignment: Text.AlignVCenter
            font: Qt.font({ family: Style.body.family, pixelSize: Math.max(1, Style.body.pixelSize * Math.min(1, width / (usual.advanceWidth(text) + 2))) })
            color: Style.text
            caretPosition: field.hasTyped ? -1 : root.viewModel.CaretPosition(field.draft)
            text: isFocused ? field.draft : field.isOpen && root.hint !== "" ? "" : field.shown
            accessibleName: root.viewModel.name + " – " + Res.Get(field.isMax ? "Catalog.UpTo" : "Catalog.From")
            onEdited: text => {
                field.hasTyped = true
                if (root.viewModel.IsNumber(text)) field.draft = text
                else PropertyWriter.Write(box, "text", field.draft)
                root.used()
            }
            onIsFocusedChanged: {
                if (isFocused) field.draft = root.viewModel.EditorText(field.isMax)
                else root.viewModel.SetText(field.isMax, field.draft)
                field.hasTyped = false
            }
            onAccepted: root.finished()
            Component.onDestruction: if (field.hasTyped) root.viewModel.SetText(field.isMax, field.draft) // a click has closed the panel
        }
        Label {
            anchors.fill: box
            verticalAlignment: Text.AlignVCenter
            visible: box.text === ""
            text: root.hint
            color: Style.textSoft
            Accessible.ignored: true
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
            id: least
            visible: root.hasMin
            isOpen: root.viewModel.selectedMinValue === root.viewModel.minValue
            width: root.hasSlider ? (parent.width - Style.gapM) / 2 : parent.width
            shown: root.viewModel.minValueText
        }
        Bound {
            id: most
            visible: root.hasMax
            isOpen: root.viewModel.selectedMaxValue === root.viewModel.maxValue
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
