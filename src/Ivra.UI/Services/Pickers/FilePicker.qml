import QtQuick
import QtQuick.Dialogs

FileDialog {
    property bool allowsMany: false
    property url suggestion // with one, it asks where to save
    property var chosen: [] // addresses, as texts
    property bool isAnswered: false
    readonly property bool saves: String(suggestion) !== ""

    fileMode: saves ? FileDialog.SaveFile : allowsMany ? FileDialog.OpenFiles : FileDialog.OpenFile
    onAccepted: { chosen = (allowsMany ? Array.from(selectedFiles) : [selectedFile]).map(String); isAnswered = true }
    onRejected: isAnswered = true
    Component.onCompleted: if (saves) selectedFile = suggestion
}
