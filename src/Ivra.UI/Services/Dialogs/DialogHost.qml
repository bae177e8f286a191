import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// All dialogs of the window. The topmost has the keyboard, and its frame keeps touches from all below.
FocusScope {
    id: root
    required property DialogService dialogs

    Repeater {
        model: root.dialogs.layers

        FocusFence {
            id: fence
            required property DialogLayer modelData

            anchors.fill: parent
            z: modelData.level
            focus: modelData.isTop
            Keys.onEscapePressed: modelData.Dismiss()

            ViewHost {
                anchors.fill: parent
                content: fence.modelData.content
                onViewChanged: if (failure !== "") fence.modelData.Abandon()
            }
        }
    }
}
