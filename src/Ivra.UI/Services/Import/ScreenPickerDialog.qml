pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property ScreenPicker viewModel

    title: Res.Get("ImportSources.ApplicationCapture.Title")

    Column {
        id: list
        width: parent.width
        spacing: Style.gapS

        Repeater {
            model: root.viewModel.names

            ListRow {
                required property string modelData
                required property int index
                width: list.width
                height: Style.control
                overPaper: true
                fill: Style.paperWash
                icon: "screenshot_monitor"
                text: modelData
                onClicked: root.viewModel.Choose(index)
            }
        }
    }

    buttons: TextButton { overPaper: true; text: Res.Get("Cancel"); onClicked: root.viewModel.Dismiss() }
}
