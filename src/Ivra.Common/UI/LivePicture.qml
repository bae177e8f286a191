import QtQuick
import Ivra.Framework.UI

// The frames of a camera or a stream, and over them what there is to say.
ItemView {
    id: root
    property var theme: Style.theme
    property alias frames: picture.source
    readonly property bool hasPicture: picture.hasPicture
    property alias icon: notice.icon
    property alias message: notice.text
    property alias isError: notice.isError

    isInitialized: true
    color: theme.darkColor

    ImageEx {
        id: picture
        objectName: "livePicture"
        anchors.fill: parent
        stretch: ImageEx.Fill
        radius: root.cornerRadius
    }
    Notice {
        id: notice
        anchors.centerIn: parent
        width: parent.width - 2 * Style.gapL
        visible: text !== ""
    }
}
