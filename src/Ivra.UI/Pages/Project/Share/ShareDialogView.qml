import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property ShareDialogViewModel viewModel

    title: Res.Get("ProjectPage.ShareFlyout.Title") + " · " + viewModel.contextLabel
    cardWidth: 950

    ViewHost { width: parent.width; height: Math.max(340, Math.min(660, root.height - 280)); content: root.viewModel.pages.current }

    buttons: [
        TextButton {
            visible: root.viewModel.pages.canGoBack
            enabled: root.viewModel.enableMainAction
            overPaper: true
            icon: "arrow_back"
            text: Res.Get("ProjectPage.ShareFlyout.Previous")
            onClicked: root.viewModel.GoBack()
        },
        TextButton { enabled: root.viewModel.enableMainAction; overPaper: true; text: Res.Get("Close"); onClicked: root.viewModel.Dismiss() }
    ]
}
