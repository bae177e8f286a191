pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI.Editor

// Back, forward and up, and the way to the selected item. Of a long way, its end shows.
Item {
    id: root
    required property ItemSelectionViewModel viewModel

    implicitHeight: Style.touch

    Row {
        id: buttons
        RoundButton { diameter: 40; hasBackground: false; icon: "arrow_back"; accessibleName: Res.Get("Editor.Selection.Back"); command: root.viewModel.backCommand }
        RoundButton { diameter: 40; hasBackground: false; icon: "arrow_forward"; accessibleName: Res.Get("Editor.Selection.Forward"); command: root.viewModel.forwardCommand }
        RoundButton { diameter: 40; hasBackground: false; icon: "arrow_upward"; accessibleName: Res.Get("Editor.Selection.Up"); command: root.viewModel.upCommand }
    }
    ScrollList {
        id: way
        objectName: "breadCrumb"
        anchors { left: buttons.right; leftMargin: Style.gapS; right: parent.right }
        height: parent.height
        orientation: ListView.Horizontal
        currentIndex: -1
        model: root.viewModel.breadCrumb
        onCountChanged: () => Qt.callLater(() => positionViewAtEnd())
        delegate: Pressable {
            id: step
            required property var modelData
            required property int index
            width: name.x + name.width + Style.gapS
            height: way.height
            accessibleName: modelData.name
            onClicked: root.viewModel.OnBreadCrumbItemClicked(index)

            Icon { id: arrow; visible: step.index > 0; anchors.verticalCenter: parent.verticalCenter; size: 18; name: "chevron_right"; color: Style.textSoft }
            Label { id: name; x: step.index > 0 ? 22 : Style.gapS; anchors.verticalCenter: parent.verticalCenter; width: Math.min(implicitWidth, 220); text: step.modelData.name; font: Style.action; Accessible.ignored: true }
        }
    }
}
