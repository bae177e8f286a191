import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.UI

ItemView {
    id: root
    required property BlanksheetViewModel viewModel

    objectName: "sheet"
    isInitialized: true
    color: Style.paper

    ItemTextBox {
        objectName: "sheetText"
        anchors { fill: parent; margins: Math.max(root.width, root.height) * 0.07 }
        writing: root.viewModel.writing
        innerMinWidth: 300
        innerMaxWidth: pageWidth(root.viewModel.maxTextWidth, 2)
    }
    AnnotationSite { anchors.fill: parent }
}
