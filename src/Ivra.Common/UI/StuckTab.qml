import QtQuick
import Ivra.Common
import Ivra.Framework.UI

// The shade along the edge by which a note sticks to another item.
Rectangle {
    id: root
    required property StickyNoteViewModel note
    property real edge: 0.55 // how strong the shade is at its edge, and before it fades
    property real middle: 0.35

    objectName: "stuckTab"
    width: parent.width
    height: parent.height / 4
    visible: note.isAttached
    gradient: Gradient {
        GradientStop { position: 0; color: Style.alpha(root.note.stickedColor, root.edge) }
        GradientStop { position: 0.7; color: Style.alpha(root.note.stickedColor, root.middle) }
        GradientStop { position: 1; color: Style.alpha(root.note.stickedColor, 0) }
    }
}
