import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property ShareTargetViewModel viewModel

    title: Res.Get("ShareTarget.Title")

    Flow {
        width: parent.width
        spacing: Style.gapM

        Repeater {
            id: files
            model: root.viewModel.files

            Tile {
                required property FileViewModel modelData
                width: 188
                overPaper: true
                picture: modelData.thumbnail
                icon: "insert_drive_file"
                name: modelData.name
            }
        }
    }
    Progress { width: parent.width; visible: !root.viewModel.canShare && root.viewModel.error === ""; overPaper: true }
    Notice {
        width: parent.width
        visible: isError || (root.viewModel.canShare && files.count === 0)
        overPaper: true
        isError: root.viewModel.error !== ""
        text: root.viewModel.error || Res.Get("AppService.NothingForBoard")
    }

    buttons: [
        TextButton { overPaper: true; text: Res.Get("Cancel"); onClicked: root.viewModel.Dismiss() },
        TextButton { overPaper: true; kind: TextButton.Primary; text: Res.Get("ShareTarget.Share"); enabled: root.viewModel.canShare; onClicked: root.viewModel.ChoosePrimary() }
    ]
}
