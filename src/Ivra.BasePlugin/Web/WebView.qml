import Ivra.BasePlugin
import Ivra.Framework.UI

ItemView {
    id: root
    required property WebViewModel viewModel

    color: viewModel.backgroundColor
    isInitialized: surface.isInitialized

    WebViewBase { id: surface; width: root.width; height: root.height; radius: root.cornerRadius; viewModel: root.viewModel }
}
