import QtQuick
import Ivra.Framework.UI
import Ivra.UI.Editor

ScrollArea {
    id: root
    required property ItemPropertiesViewModel viewModel

    objectName: "properties"
    contentHeight: host.height + 2 * Style.gapM
    interactive: contentHeight > height

    ViewHost {
        id: host
        x: Style.gapM; y: Style.gapM
        width: root.width - 2 * Style.gapM
        height: view ? view.implicitHeight : 0
        initialProperties: ({ overPaper: root.overPaper })
        content: root.viewModel.selected
    }
}
