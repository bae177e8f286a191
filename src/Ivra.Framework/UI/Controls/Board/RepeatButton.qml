import QtQuick
import Ivra.Framework.UI

// A board button that takes a step at a tap, and one after another while it is held. The lift ends these.
BoardButton {
    id: root
    property int repeats: 0 // of this press
    signal stepped

    isLongPressEnabled: true
    longPressDurationMs: 250
    onPressedChanged: () => { if (!pressed) Qt.callLater(() => { repeats = 0 }) } // after the click
    onLongPress: { ++repeats; stepped() }
    onClicked: if (repeats === 0) stepped()
}
