import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property ShareSheet viewModel

    title: Res.Format("ShareSheet.Title", [viewModel.title])

    ShareSheetPage { width: parent.width; viewModel: root.viewModel }

    buttons: TextButton { overPaper: true; text: Res.Get("Cancel"); onClicked: root.viewModel.Dismiss() }
}
