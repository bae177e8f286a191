import QtQuick
import Ivra.Framework.UI
import Ivra.UI

ItemView {
    id: root
    required property CorkBoardViewModel viewModel

    isInitialized: cork.hasPicture || cork.openingState === ImageEx.Error

    ImageEx {
        id: cork
        objectName: "corkBoard"
        anchors.fill: parent
        source: root.viewModel.background
        stretch: ImageEx.Fill
        radius: root.cornerRadius
    }
    AnnotationSite { anchors.fill: parent }
}
