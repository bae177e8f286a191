import QtQuick
import Ivra.Framework.UI
import Ivra.UI

ImageEx {
    required property CorkBoardViewModel viewModel
    property real cornerRadius
    readonly property bool isInitialized: hasPicture || openingState === ImageEx.Error

    objectName: "corkBoard"
    source: viewModel.background
    stretch: ImageEx.Fill
    radius: cornerRadius

    AnnotationSite { anchors.fill: parent }
}
