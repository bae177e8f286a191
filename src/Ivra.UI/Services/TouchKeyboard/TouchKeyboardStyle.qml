import QtQuick
import QtQuick.VirtualKeyboard
import QtQuick.VirtualKeyboard.Styles
import Ivra.Framework.UI

// How Qt's virtual keyboard looks in this house. It asks for the parts by these names.
KeyboardStyle {
    component Face: KeyPanel {
        id: face
        readonly property var key: control
        property alias icon: glyph.name
        property alias label: caption.text
        property color fill: Style.wash
        property bool isLit: false

        Plate {
            anchors { fill: parent; margins: 3 }
            radius: Style.radiusControl
            color: face.isLit ? Style.chosen : face.fill
            opacity: face.key.enabled ? 1 : Style.disabledOpacity
            Plate { anchors.fill: parent; radius: parent.radius; color: Style.text; opacity: face.key.pressed ? 0.25 : 0 }
            Label { id: caption; anchors.centerIn: parent; font: Style.heading; color: face.isLit ? Style.panelDeep : Style.text }
            Icon { id: glyph; anchors.centerIn: parent; size: 28; color: caption.color }
        }
    }
    component Popped: Rectangle {
        radius: Style.radiusControl
        color: Style.paper
    }

    keyboardDesignWidth: 900
    keyboardDesignHeight: 288
    keyboardBackground: Item {}

    keyPanel: Face {
        label: key.uppercased ? key.displayText.toUpperCase() : key.displayText
        onKeyChanged: {
            if (key?.smallText === "⚙") key.smallText = "" // Held, the comma would hide the keyboard: there is nothing to set.
            // Qt offers a decimal mark for whole numbers, too.
            if (InputContext.inputMethodHints & Qt.ImhDigitsOnly && /^[.,]$/.test(key?.text)) {
                key.enabled = false
                key.opacity = 0
            }
            // Whoever holds a letter gets the first that it offers, as "é". Qt begins where the letter itself stands: at "ê".
            if (/^[a-z]$/.test(key?.text) && key.alternativeKeys.length > 1)
                key.alternativeKeys = key.text + key.alternativeKeys.replace(key.text, "")
        }
        Label {
            anchors { right: parent.right; top: parent.top; margins: Style.gapS }
            visible: parent.key.smallTextVisible
            text: parent.key.smallText
            font: Style.caption
            color: Style.textSoft
        }
    }
    spaceKeyPanel: Face { label: "" }
    backspaceKeyPanel: Face { icon: "backspace"; fill: Style.washStrong }
    enterKeyPanel: Face { icon: "keyboard_return"; fill: Style.accent }
    hideKeyPanel: Face { icon: "keyboard_hide"; fill: Style.washStrong }
    languageKeyPanel: Face { icon: "language"; fill: Style.washStrong }
    handwritingKeyPanel: Face { icon: "gesture"; fill: Style.washStrong }
    symbolKeyPanel: Face { label: key.displayText; fill: Style.washStrong }
    modeKeyPanel: Face { label: key.displayText; fill: Style.washStrong; isLit: key.mode }
    shiftKeyPanel: Face {
        icon: InputContext.capsLockActive ? "keyboard_capslock" : "arrow_upward"
        fill: Style.washStrong
        isLit: InputContext.uppercase
    }

    // What a held key offers.
    alternateKeysListItemWidth: Style.touch
    alternateKeysListItemHeight: Style.control
    alternateKeysListDelegate: Item {
        required property string text
        width: Style.touch
        height: Style.control
        Label { anchors.centerIn: parent; text: parent.text; font: Style.heading; color: Style.ink }
    }
    alternateKeysListHighlight: Rectangle { radius: Style.radiusControl; color: Style.paperChosen }
    alternateKeysListBackground: Popped {}
    characterPreviewMargin: Style.gapS
    characterPreviewDelegate: Popped {
        property string text
        property string flickLeft
        property string flickTop
        property string flickRight
        property string flickBottom
        Label { anchors.centerIn: parent; text: parent.text; font: Style.title; color: Style.ink }
    }

    // Words, and what some languages choose from.
    selectionListHeight: Style.touch
    selectionListDelegate: SelectionListItem {
        readonly property var word: this
        width: caption.width + 2 * Style.gapM
        height: Style.touch
        Label { id: caption; anchors.centerIn: parent; text: parent.word.display }
    }
    selectionListBackground: Item {}
    selectionListHighlight: Rectangle { radius: Style.radiusControl; color: Style.wash }
    popupListDelegate: selectionListDelegate
    popupListHighlight: selectionListHighlight
    popupListBackground: Popped { color: Style.panel }
}
