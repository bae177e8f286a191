pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

DialogFrame {
    id: root
    required property FileBrowser viewModel

    title: viewModel.title
    cardWidth: 1040

    Row {
        id: columns
        width: parent.width
        height: Math.max(3 * Style.row, Math.min(560, root.roomAbove - 300 - (root.viewModel.asksForName ? Style.control + Style.gapL : 0)))
        spacing: Style.gapL

        ScrollList {
            id: places
            width: 240; height: parent.height
            overPaper: true
            model: root.viewModel.places
            delegate: ListRow {
                required property string modelData
                required property int index
                width: places.width
                height: Style.control
                overPaper: true
                icon: root.viewModel.placeIcons[index] ?? ""
                text: modelData
                selected: index === root.viewModel.currentPlace
                onClicked: root.viewModel.GoToPlace(index)
            }
        }
        Column {
            width: parent.width - places.width - parent.spacing
            height: parent.height
            spacing: Style.gapS

            Row {
                id: bar
                width: parent.width
                spacing: Style.gapS
                RoundButton {
                    id: up
                    overPaper: true
                    enabled: root.viewModel.canGoUp
                    icon: "arrow_upward"
                    accessibleName: Res.Get("Picker.Up")
                    onClicked: root.viewModel.GoUp()
                }
                Label {
                    width: parent.width - up.width - parent.spacing - (create.visible ? create.width + parent.spacing : 0)
                    anchors.verticalCenter: parent.verticalCenter
                    text: root.viewModel.location
                    font: Style.heading
                    color: Style.ink
                }
                TextButton {
                    id: create
                    visible: root.viewModel.canCreateFolder && root.viewModel.location !== ""
                    overPaper: true
                    kind: TextButton.Quiet
                    icon: "create_new_folder"
                    text: Res.Get("Picker.NewFolder")
                    command: root.viewModel.createFolderCommand
                }
            }
            ScrollList {
                id: files
                width: parent.width
                height: parent.height - bar.height - parent.spacing
                overPaper: true
                reuseItems: true
                model: root.viewModel.rows
                delegate: ListRow {
                    required property int index
                    required property string name
                    required property string facts
                    required property var thumbnail
                    required property bool isFolder
                    required property bool isChosen
                    width: files.width
                    height: Style.row
                    overPaper: true
                    icon: isFolder ? "folder" : "insert_drive_file"
                    iconRoom: Style.touch
                    showsIcon: !picture.visible
                    text: name
                    details: facts
                    selected: isChosen
                    trailingIcon: isFolder ? "chevron_right" : isChosen ? "check_circle" : ""
                    activeFocusOnTab: index === (files.currentItem ? files.currentIndex : 0) // the arrows lead on from there
                    onActiveFocusChanged: if (activeFocus) files.currentIndex = index
                    onClicked: root.viewModel.Press(index)

                    Picture {
                        id: picture
                        objectName: "thumbnail"
                        x: Style.gapM
                        anchors.verticalCenter: parent.verticalCenter
                        width: Style.touch; height: width
                        radius: Style.gapXS
                        visible: openingState === ImageEx.Opened // a row that is used again still has its last picture
                        source: parent.thumbnail
                    }
                }
                Connections {
                    target: root.viewModel
                    function onCameFrom(row) { files.positionViewAtIndex(row, ListView.Center) }
                }
                Label {
                    anchors.centerIn: parent
                    width: parent.width - 2 * Style.gapL
                    horizontalAlignment: Text.AlignHCenter
                    wrapMode: Text.Wrap
                    text: root.viewModel.notice
                    color: Style.inkSoft
                }
            }
        }
    }
    TextField {
        width: parent.width
        visible: root.viewModel.asksForName
        overPaper: true
        accessibleName: Res.Get("Picker.Name")
        text: root.viewModel.name
        onEdited: root.viewModel.name = text
        onAccepted: root.viewModel.chooseCommand.Execute()
    }

    buttons: [
        TextButton { overPaper: true; text: Res.Get("Cancel"); onClicked: root.viewModel.Dismiss() },
        TextButton {
            overPaper: true
            kind: TextButton.Primary
            text: root.viewModel.primaryText
            command: root.viewModel.chooseCommand
        }
    ]
}
