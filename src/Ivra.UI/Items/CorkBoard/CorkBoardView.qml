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
        isCached: false // or it waits for large pictures on it
    }
    AnnotationSite { anchors.fill: parent }
}
