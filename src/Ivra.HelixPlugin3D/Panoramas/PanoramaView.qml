pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.Media
import Ivra.HelixPlugin3D

ItemView {
    id: root
    required property PanoramaViewModel viewModel

    isInitialized: viewModel.film !== null || !viewModel.isLoadingScene
    color: Style.panelDeep

    Repeater {
        model: root.viewModel.film ? 1 : 0
        MediaControl {
            width: root.width; height: root.height
            control: root.viewModel.film.control
            radius: root.cornerRadius
        }
    }
    Repeater {
        model: root.viewModel.film ? 0 : 1
        PanoramaScene {
            width: root.width; height: root.height
            viewModel: root.viewModel
            radius: root.cornerRadius
        }
    }
}
