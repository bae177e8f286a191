pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.ActivitiesPlugin

// The folders of all who have sent files, or the files of one.
ActivityBoard {
    id: root
    required property UploadFilesActivityViewModel viewModel
    readonly property UserUploadFileViewModel opened: viewModel.selectedUserUploads

    activity: viewModel
    isEmpty: viewModel.usersUpload.count === 0
    hasName: !opened

    ActivityTiles {
        id: folders
        objectName: "folders"
        visible: !root.opened
        magnification: root.magnification
        tile: 150
        model: root.viewModel.usersUpload

        delegate: Item {
            id: place
            required property UserUploadFileViewModel modelData
            width: folders.cellWidth
            height: folders.cellHeight

            FileTile {
                anchors.centerIn: parent
                scale: folders.zoom
                tint: place.modelData.userTheme.baseColor
                name: place.modelData.userName
                icon: "folder"
                badge: place.modelData.fileCount > 0 ? place.modelData.fileCount : ""
                preview: place.modelData.preview
                isLoading: place.modelData.isLoading
                progress: place.modelData.progress
                command: root.viewModel.selectCommand
                commandParameter: place.modelData
            }
        }
    }
    Item {
        visible: root.opened !== null
        anchors { fill: parent; topMargin: -Style.touch }

        ChromeButton { id: back; icon: "arrow_back"; hasBackground: false; inverse: true; accessibleName: Res.Get("UploadFilesActivity.Back"); command: root.viewModel.unselectUserUploadsCommand }
        Label {
            anchors { left: back.right; leftMargin: Style.gapS; right: parent.right; verticalCenter: back.verticalCenter }
            text: root.opened ? root.opened.userName : ""
            maximumLineCount: 1
            font: Style.heading
        }
        Item {
            anchors { fill: parent; topMargin: Style.touch }

            ActivityTiles {
                id: files
                objectName: "files"
                magnification: root.magnification
                tile: 140
                model: root.opened ? root.opened.files : null

                delegate: Item {
                    id: fileTile
                    required property UploadFileViewModel modelData
                    width: files.cellWidth
                    height: files.cellHeight

                    FileTile {
                        id: tile
                        anchors.centerIn: parent
                        scale: files.zoom
                        tint: root.opened ? root.opened.userTheme.baseColor : Style.wash
                        name: fileTile.modelData.name
                        icon: fileTile.modelData.extensionIcon || "description"
                        badge: fileTile.modelData.progressString
                        preview: fileTile.modelData.preview
                        isLoading: fileTile.modelData.isLoading
                        progress: fileTile.modelData.progress
                        command: fileTile.modelData.showCommand
                        commandParameter: tile
                    }
                }
            }
        }
    }
}
