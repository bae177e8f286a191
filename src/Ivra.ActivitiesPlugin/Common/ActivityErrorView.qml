import QtQuick
import Ivra.Framework.UI

// Why the session with the audience has failed, over what the board shows.
Rectangle {
    id: root
    property alias glyph: message.icon
    property alias label: message.text
    property alias panelColor: panel.color

    color: Style.scrim

    Card {
        id: panel
        anchors.centerIn: parent
        width: message.width + 2 * Style.gapL
        height: message.height + 2 * Style.gapL
        radius: Style.radiusControl
        elevation: Style.raised
        Notice { id: message; anchors.centerIn: parent; width: 420; isError: true }
    }
}
