import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.ActivitiesPlugin

ItemView {
    id: root
    required property NotesActivityNoteViewModel viewModel

    objectName: "audienceNote"
    isInitialized: true
    color: viewModel.backgroundColor
    Component.onCompleted: viewModel.OfferActions(ink)

    StuckTab { note: root.viewModel; radius: root.radius; edge: 0.75; middle: 1 }
    ItemTextBox {
        anchors { fill: parent; margins: root.height * 0.17; leftMargin: root.width * 0.09; rightMargin: root.width * 0.09 }
        writing: root.viewModel.writing
        font: Style.heading
        readonly property int longestWord: Math.max(0, ...text.split(/\s+/).map(word => word.length))
        innerMinWidth: Math.max(60, Math.min(190, 16 * longestWord)) // a short note is read from afar, and no word is cut
        innerMaxWidth: noteWidth
    }
    Viewbox {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: root.height * 0.04 }
        anchors.rightMargin: Math.min(root.width / 4, Style.control + Style.gapS) // the menu's button
        height: root.height * 0.1
        Label {
            width: Math.min(implicitWidth, 280)
            maximumLineCount: 1
            text: root.viewModel.user
            font: Style.label
            color: Style.legible(root.viewModel.watermarkColor, root.viewModel.backgroundColor, 4.5)
        }
    }
    AnnotationSite { id: ink; anchors.fill: parent }
}
