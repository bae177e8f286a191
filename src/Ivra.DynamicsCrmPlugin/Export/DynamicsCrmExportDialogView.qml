import QtQuick
import Ivra.DynamicsCrmPlugin
import Ivra.Framework.UI

DialogFrame {
    id: root
    required property DynamicsCrmExportDialog viewModel

    title: Res.Get("ExportTarget.Dynamics.Name")

    ViewHost { width: parent.width; height: 320; visible: root.viewModel.errorMessage === ""; content: root.viewModel.pages.current }
    Notice { anchors.horizontalCenter: parent.horizontalCenter; width: parent.width; visible: root.viewModel.errorMessage !== ""; overPaper: true; isError: true; text: root.viewModel.errorMessage }

    buttons: TextButton {
        enabled: root.viewModel.hasEnded
        overPaper: true
        kind: TextButton.Primary
        text: Res.Get("Ok")
        onClicked: root.viewModel.Dismiss()
    }
}
