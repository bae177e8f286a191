import QtQuick
import Ivra.BasePlugin
import Ivra.Common

ItemLink {
    id: root
    required property DocumentTileViewModel document

    viewModel: document
    width: 260; height: 160
    acceptsPen: true
    holdsPress: true
    subname: document.isFolder ? document.contentNumber : ""
    icon: hasPicture ? "" : document.isFolder ? "folder" : document.extensionIcon
    picture: document.hasPreview ? document.preview : undefined
    onClicked: document.Show(root)
}
