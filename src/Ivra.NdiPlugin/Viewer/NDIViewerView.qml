import QtQuick
import Ivra.Framework.UI
import Ivra.Common
import Ivra.NdiPlugin

LivePicture {
    id: root
    required property NDIViewerViewModel viewModel

    theme: viewModel.theme
    frames: viewModel.frames
    icon: "settings_input_antenna"
    isError: viewModel.errorMessage !== ""
    message: isError ? viewModel.errorMessage : hasPicture ? "" : Res.Format("Ndi.Viewer.Waiting", [viewModel.title])

    Item {
        id: overlay
        anchors.fill: parent
        Component.onCompleted: root.viewModel.AttachOverlay(overlay)

        LiveCaption { text: root.viewModel.displayTitle && root.hasPicture ? root.viewModel.title : "" }
    }
}
