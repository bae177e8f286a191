pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Common
import Ivra.Framework.UI

// It has one size, and is scaled to the item's: so a pinch lays nothing out.
ItemView {
    id: root
    required property CalculatorViewModel viewModel
    readonly property color digitFill: Style.legible(viewModel.theme.mediumDarkColor, Style.text, 7)
    readonly property color keyFill: Style.legible(viewModel.theme.baseColor, Style.text, 4.6)

    color: Style.legible(viewModel.theme.darkDarkColor, Style.text, 12)
    isInitialized: true

    component Key: BoardButton {
        property string text
        property string icon
        property int row
        property int column
        x: 14 + 68 * column
        y: 94 + 60 * row
        width: 60
        height: 52
        radius: Style.radiusItem
        fill: root.keyFill
        accessibleName: text
        Label { anchors.centerIn: parent; text: parent.text; visible: parent.icon === ""; font: Style.heading; Accessible.ignored: true }
        Icon { anchors.centerIn: parent; name: parent.icon }
    }
    component DigitKey: Key {
        fill: root.digitFill
        command: root.viewModel.addDigitCommand
        commandParameter: text
    }
    component OperationKey: Key { command: root.viewModel.changeOperationCommand }

    TabFence {
        id: page
        width: 292
        height: 400
        scale: root.width / width
        transformOrigin: Item.TopLeft

        UseWatch { // whoever clicks on its keys and types on means no form
            anchors.topMargin: 94
            hand.acceptedDevices: PointerDevice.Mouse | PointerDevice.TouchPad
            onIsTouchedChanged: if (isTouched && !InputMethod.visible) page.forceActiveFocus(Qt.MouseFocusReason)
        }
        Label {
            objectName: "result"
            x: Style.gapM; y: 40 // below the item's own buttons
            width: parent.width - 2 * x
            height: 48
            horizontalAlignment: Text.AlignRight
            verticalAlignment: Text.AlignVCenter
            text: root.viewModel.displayedNumber
            font: Style.title
            fontSizeMode: Text.HorizontalFit
            minimumPixelSize: 14
        }
        Key { row: 0; column: 0; text: "C"; accessibleName: Res.Get("Calculator.Reset"); command: root.viewModel.resetCommand }
        Key { row: 0; column: 1; icon: "backspace"; accessibleName: Res.Get("Calculator.Undo"); command: root.viewModel.undoCommand }
        OperationKey { row: 0; column: 2; text: "÷"; commandParameter: 4 }
        OperationKey { row: 0; column: 3; text: "×"; commandParameter: 3 }
        OperationKey { row: 1; column: 3; text: "−"; commandParameter: 2 }
        OperationKey { row: 2; column: 3; text: "+"; commandParameter: 1 }
        Key { row: 3; column: 3; height: 112; text: "="; command: root.viewModel.calculateCommand }
        Repeater {
            model: 9
            DigitKey { required property int index; row: 3 - Math.floor(index / 3); column: index % 3; text: index + 1 }
        }
        DigitKey { row: 4; column: 0; width: 128; text: "0" }
        Key { row: 4; column: 2; fill: root.digitFill; text: root.viewModel.decimalSeparator; command: root.viewModel.addDecimalPointCommand }
    }
}
