import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property UsbDialogViewModel viewModel

    title: Res.Get("ProjectPage.USB.Title")

    Label { width: parent.width; text: Res.Get("ProjectPage.USB.ReinsertMessage"); color: Style.ink; wrapMode: Text.Wrap }
    Row {
        width: parent.width
        spacing: Style.gapM
        Icon { anchors.verticalCenter: parent.verticalCenter; name: "usb"; size: Style.iconLarge; color: Style.accent }
        Column {
            width: parent.width - x
            Label { width: parent.width; text: root.viewModel.sourceName; font: Style.heading; color: Style.ink }
            Label { width: parent.width; text: root.viewModel.sourceDescription; color: Style.inkSoft }
        }
    }

    buttons: TextButton { overPaper: true; text: Res.Get("Ignore"); onClicked: root.viewModel.Dismiss() }
}
