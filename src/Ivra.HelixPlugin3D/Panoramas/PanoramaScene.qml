pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.HelixPlugin3D

// One scene of a panorama, with its hotspots while somebody looks around.
Item {
    id: root
    required property PanoramaViewModel viewModel
    property real radius
    readonly property bool hasFailed: viewModel.failure !== "" || picture.hasFailed
    readonly property bool isReady: !viewModel.isLoadingScene || picture.hasFailed
    readonly property bool isLookingAround: viewModel.navigation !== null && viewModel.navigation.isEnabled

    property bool isSlow: false // the next scene takes its time

    Timer { running: root.viewModel.isSceneHidden; interval: 600; onTriggered: root.isSlow = true }
    Connections {
        target: root.viewModel
        function onIsSceneHiddenChanged() { root.isSlow = false }
    }
    onWidthChanged: viewModel.viewSize = Qt.size(width, height)
    onHeightChanged: viewModel.viewSize = Qt.size(width, height)

    Item {
        anchors.fill: parent
        opacity: root.viewModel.isSceneHidden ? 0 : 1
        Behavior on opacity { NumberAnimation { duration: Style.normal } }

        PanoramaPicture {
            id: picture
            objectName: "scene"
            anchors.fill: parent
            visible: !root.hasFailed
            radius: root.radius
            panorama: root.viewModel
            scene: root.viewModel.scene
        }
        Rectangle { // leaves the middle to the hotspots while they show
            anchors.horizontalCenter: parent.horizontalCenter
            y: root.isLookingAround ? Style.gapM : (parent.height - height) / 2
            z: 1
            width: failure.width + 2 * Style.gapM; height: failure.height + 2 * Style.gapS
            radius: Style.radiusControl
            color: Style.panelDeep
            visible: root.hasFailed

            Notice {
                id: failure
                anchors.centerIn: parent
                width: Math.min(480, root.width - 2 * Style.gapL)
                isError: true
                text: root.viewModel.failure !== "" ? root.viewModel.failure : Res.Get("3D.Object.NoOpenGL")
            }
        }
        Item {
            id: hotspots
            anchors.fill: parent
            visible: root.isLookingAround
            enabled: parent.opacity > 0.1 // a second tap may follow the first at once, but nobody taps what is gone
            Component.onCompleted: root.viewModel.TreatAsHotspots(hotspots)

            Repeater {
                model: root.viewModel.hotspots
                Hotspot { viewModel: root.viewModel; area: hotspots }
            }
            HotspotDescription { viewModel: root.viewModel }
        }
    }
    Notice {
        anchors.centerIn: parent
        width: parent.width - 2 * Style.gapL
        visible: !root.isReady || root.isSlow && root.viewModel.isSceneHidden
        icon: "panorama_photosphere"
        text: Res.Get("3D.Panorama.Preparing")

        Progress { anchors.horizontalCenter: parent.horizontalCenter }
    }
    Card {
        anchors { horizontalCenter: parent.horizontalCenter; top: parent.top; topMargin: Style.gapM }
        width: Math.min(parent.width - 2 * Style.gapM, message.implicitWidth + 2 * Style.gapM)
        height: message.height + 2 * Style.gapS
        radius: Style.radiusControl
        color: Style.panelDeep
        visible: root.viewModel.message !== ""

        Label {
            id: message
            anchors.centerIn: parent
            width: parent.width - 2 * Style.gapM
            text: root.viewModel.message
            font: Style.label
            wrapMode: Text.Wrap
        }
    }
    NavigationButton {
        visible: root.isReady && !picture.hasFailed
        viewModel: root.viewModel
        navigation: root.viewModel.navigation
        icon: "panorama_photosphere"
        startName: Res.Get("3D.Panorama.Start")
        stopName: Res.Get("3D.Panorama.Stop")
    }
}
