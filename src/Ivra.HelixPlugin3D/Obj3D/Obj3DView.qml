pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.HelixPlugin3D

ItemView {
    id: root
    required property Obj3DViewModel viewModel
    readonly property bool hasFailed: viewModel.failure !== "" || picture.hasFailed
    readonly property bool isReady: picture.hasPicture && !hasFailed

    isInitialized: isReady || hasFailed
    color: hasFailed ? Style.paperWash : Style.panelDeep
    onHeightChanged: viewModel.viewHeight = height

    SceneView {
        id: picture
        objectName: "scene"
        anchors.fill: parent
        visible: !root.hasFailed
        radius: root.cornerRadius
        scene: root.viewModel.scene
    }
    Notice {
        anchors.centerIn: parent
        width: parent.width - 2 * Style.gapL
        visible: root.hasFailed || !root.isReady
        isError: root.hasFailed
        overPaper: root.hasFailed
        icon: root.hasFailed ? "error_outline" : "view_in_ar"
        text: root.viewModel.failure !== "" ? root.viewModel.failure
            : root.hasFailed ? Res.Get("3D.Object.NoOpenGL") : Res.Get("3D.Object.Preparing")
        advice: root.viewModel.failureAdvice

        Progress { anchors.horizontalCenter: parent.horizontalCenter; visible: !root.hasFailed }
    }
    Item {
        id: controls
        anchors.fill: parent
        visible: root.isReady
        Component.onCompleted: root.viewModel.TreatAsControls(controls)

        ModelSelector {
            x: root.viewModel.isMenuLeft ? parent.width - width - Style.gapS : Style.gapS
            y: Style.gapS
            maximumHeight: parent.height - Style.touch - 3 * Style.gapS
            width: Math.max(Math.min(220, parent.width * 0.4), Math.min(implicitWidth, parent.width / 3))
            visible: groups.count > 1 && parent.width > 7 * Style.touch // a smaller item is for looking
            groups: root.viewModel.groupViewModels
            theme: root.viewModel.theme
        }
    }
    NavigationButton {
        visible: root.isReady
        viewModel: root.viewModel
        navigation: root.viewModel.navigation
        icon: "3d_rotation"
        startName: Res.Get("3D.Navigation.Start")
        stopName: Res.Get("3D.Navigation.Stop")
    }
}
