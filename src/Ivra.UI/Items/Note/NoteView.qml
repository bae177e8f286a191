import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.UI

ItemView {
    id: root
    required property NoteViewModel viewModel

    objectName: "note"
    isInitialized: true
    color: viewModel.backgroundColor
    Component.onCompleted: viewModel.OfferActions(ink)

    StuckTab { note: root.viewModel; radius: root.radius }
    ItemTextBox {
        anchors { fill: parent; margins: root.height * 0.17; leftMargin: root.width * 0.09; rightMargin: root.width * 0.09 }
        writing: root.viewModel.writing
        font: Style.heading
        innerMaxWidth: noteWidth
    }
    AnnotationSite { id: ink; anchors.fill: parent }
    AddButton { viewModel: root.viewModel; accessibleName: Res.Get("Note.Add") }
}
