import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.ActivitiesPlugin

ItemView {
    id: root
    required property NotesActivitySheetViewModel viewModel

    objectName: "notesSheet"
    isInitialized: true
    color: Style.paper

    ItemTextBox {
        anchors { left: parent.left; right: parent.right; top: parent.top; margins: root.height * 0.06 }
        anchors.rightMargin: Math.min(root.width / 3, 2 * Style.control + Style.gapM) // the item's own buttons
        height: root.height * 0.14 // the notes lie below
        writing: root.viewModel.writing
        innerMinWidth: 300
        innerMaxWidth: pageWidth(900, 2)
    }
    AnnotationSite { anchors.fill: parent }
}
