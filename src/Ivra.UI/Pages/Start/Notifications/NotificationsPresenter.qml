import Ivra.Framework.UI
import Ivra.UI

ViewHost {
    required property NotificationPresenterViewModel viewModel

    content: viewModel.currentStep
}
