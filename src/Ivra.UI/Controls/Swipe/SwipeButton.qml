import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// A button whose face slides away to uncover an action:
//     SwipeButton { swipeLeft: RevealSwipeBehavior { icon: "delete"; command: … }; face: Label { … } }
Pressable {
    id: root
    property alias swipeUp: tracker.swipeUp
    property alias swipeLeft: tracker.swipeLeft
    property alias swipeDown: tracker.swipeDown
    property alias swipeRight: tracker.swipeRight
    property alias startThreshold: tracker.startThreshold
    property alias face: contentGrid.data
    property color faceColor: Style.panel
    property color activeColor: Style.accent
    property var dataContext // what it stands for; a button that is reused for something else starts unswiped

    pressedScale: 1
    clip: tracker.active !== null || springBack.running
    onDataContextChanged: { tracker.Cancel(); springBack.complete() }

    SwipeTracker {
        id: tracker
        onOffsetChanged: {
            if (!active) return springBack.restart()
            springBack.stop()
            contentGrid.x = offset.x
            contentGrid.y = offset.y
        }
    }
    NumberAnimation { id: springBack; target: contentGrid; properties: "x,y"; to: 0; duration: Style.slow; easing.type: Easing.OutExpo }
    DragHandler {
        target: null
        enabled: xAxis.enabled || yAxis.enabled
        dragThreshold: tracker.startThreshold
        xAxis.enabled: tracker.swipeLeft !== null || tracker.swipeRight !== null
        yAxis.enabled: tracker.swipeUp !== null || tracker.swipeDown !== null
        onCentroidChanged: if (active) tracker.Follow(Qt.point(centroid.position.x - centroid.pressPosition.x, centroid.position.y - centroid.pressPosition.y), Qt.size(root.width, root.height))
        onCanceled: tracker.Cancel()
        onGrabChanged: transition => { if (transition === PointerDevice.UngrabExclusive) tracker.Release() }
    }

    Rectangle {
        objectName: "revealContent"
        anchors.fill: parent
        visible: tracker.active !== null
        radius: root.radius
        color: tracker.active?.overThreshold ? root.activeColor : Style.panelDeep

        Row { // in the middle of what is uncovered
            x: (contentGrid.x === 0 ? root.width : contentGrid.x > 0 ? contentGrid.x : 2 * root.width + contentGrid.x) / 2 - width / 2
            y: (contentGrid.y === 0 ? root.height : contentGrid.y > 0 ? contentGrid.y : 2 * root.height + contentGrid.y) / 2 - height / 2
            spacing: Style.gapS

            Icon { name: tracker.active?.icon ?? "" }
            Label { text: tracker.active?.label ?? ""; font: Style.action }
        }
    }
    Rectangle { id: contentGrid; objectName: "contentGrid"; width: root.width; height: root.height; radius: root.radius; color: root.faceColor }
}
