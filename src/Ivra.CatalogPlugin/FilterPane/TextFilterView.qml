import QtQuick
import Ivra.CatalogPlugin
import Ivra.Framework.UI

FieldFrame {
    id: root
    required property TextFilterViewModel viewModel
    signal used
    signal finished

    function takeFocus() { box.getFocus() }

    implicitHeight: Style.control
    active: box.isFocused

    Icon { id: glass; x: Style.gapM; anchors.verticalCenter: parent.verticalCenter; name: "search"; color: Style.textSoft }
    BoardTextBox {
        id: box
        anchors { left: glass.right; right: parent.right; margins: Style.gapS; verticalCenter: parent.verticalCenter }
        height: Style.touch
        clip: true
        enableFocusByTouch: true
        verticalAlignment: Text.AlignVCenter
        textAlignment: Text.AlignLeft
        color: Style.text
        text: root.viewModel.value
        accessibleName: root.viewModel.name
        onEdited: text => { root.viewModel.Edit(text); root.used() }
        onIsFocusedChanged: if (!isFocused) root.viewModel.Flush()
        onAccepted: root.finished()
    }
    Label {
        anchors.fill: box
        verticalAlignment: Text.AlignVCenter
        visible: box.text === ""
        text: root.viewModel.placeholder || root.viewModel.name
        color: Style.textSoft
        Accessible.ignored: true
    }
    Component.onDestruction: viewModel.Flush()
}
