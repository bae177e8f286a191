import Ivra.BasePlugin
import Ivra.Framework.UI

ItemView {
    id: root
    required property WebViewModel viewModel

    color: viewModel.backgroundColor
    castsShadow: viewModel.pageColor.a > 0 // it would darken the board behind a page that lets it through
    isInitialized: surface.isInitialized

    WebViewBase { id: surface; width: root.width; height: root.height; radius: root.cornerRadius; viewModel: root.viewModel }
}
