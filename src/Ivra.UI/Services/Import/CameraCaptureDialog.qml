import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property CameraCapture viewModel
    readonly property bool isReady: picture.hasPicture

    cardWidth: 880
    title: Res.Get("ImportSources.WebcamCapture")

    Rectangle {
        width: parent.width
        height: Math.min(width * 9 / 16, root.height / 2)
        radius: Style.radiusControl
        color: Style.panelDeep

        ImageEx { id: picture; anchors.fill: parent; radius: parent.radius; stretch: ImageEx.Uniform; source: root.viewModel.frames }
        Progress { anchors.centerIn: parent; visible: !root.isReady && root.viewModel.message === "" }
        Notice { anchors.centerIn: parent; visible: text !== ""; icon: "videocam_off"; text: root.viewModel.message }
        Icon { x: Style.gapM; y: Style.gapM; visible: root.viewModel.isRecording; name: "fiber_manual_record"; color: Style.dangerOnDark }
        RoundButton {
            anchors { top: parent.top; right: parent.right; margins: Style.gapS }
            visible: root.viewModel.hasOtherCamera && !root.viewModel.isRecording
            icon: "cameraswitch"
            accessibleName: Res.Get("CameraCapture.Switch")
            onClicked: root.viewModel.SwitchCamera()
        }
    }

    buttons: [
        TextButton { overPaper: true; text: Res.Get("Cancel"); onClicked: root.viewModel.Dismiss() },
        TextButton {
            overPaper: true
            enabled: root.isReady
            kind: root.viewModel.isRecording ? TextButton.Danger : TextButton.Normal
            icon: root.viewModel.isRecording ? "stop" : "videocam"
            text: root.viewModel.isRecording ? Res.Get("CameraCapture.StopFilm") : Res.Get("CameraCapture.StartFilm")
            onClicked: root.viewModel.isRecording ? root.viewModel.StopFilm() : root.viewModel.StartFilm()
        },
        TextButton {
            visible: !root.viewModel.isRecording
            enabled: root.isReady
            kind: TextButton.Primary
            icon: "photo_camera"
            text: Res.Get("CameraCapture.TakePhoto")
            onClicked: root.viewModel.TakePhoto()
        }
    ]
}
