import Ivra.BasePlugin

LiveView {
    required property VideoCaptureViewModel viewModel

    live: viewModel
    icon: viewModel.icon
}
