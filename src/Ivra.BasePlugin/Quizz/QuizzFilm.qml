import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

Item {
    id: root
    property QuizzFilmViewModel film: null
    property bool isMissing: false
    required property QuizzLook colors
    property alias radius: picture.radius
    readonly property bool hasFailed: isMissing || (film?.hasFailed ?? false)

    function fit() { if (film) film.FitFramesTo(picture) }
    onFilmChanged: fit()
    onWidthChanged: fit()

    Rectangle { anchors.fill: parent; visible: !root.hasFailed; radius: picture.radius; color: "black" }
    ImageEx {
        id: picture
        objectName: "film"
        anchors.fill: parent
        visible: !root.hasFailed
        source: root.film ? root.film.frames : undefined
    }
    Column {
        anchors.centerIn: parent
        width: parent.width - 2 * Style.gapL
        visible: root.hasFailed
        spacing: Style.gapS
        Icon { anchors.horizontalCenter: parent.horizontalCenter; name: "videocam_off"; size: Style.iconLarge; color: root.colors.softText }
        Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap; text: Res.Get("Media.CannotBePlayed"); color: root.colors.softText }
    }
}
