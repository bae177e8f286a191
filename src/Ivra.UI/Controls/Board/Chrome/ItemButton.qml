import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// A button in its item's look, around its parent's origin.
ChromeButton {
    required property ItemInstanceViewModel viewModel

    x: -width / 2
    y: -height / 2
    buttonTheme: viewModel.theme
    hasBackground: viewModel.hasButtonChrome
    inverse: viewModel.lightButtonChrome
}
