import QtQuick
import QtQuick.Dialogs

FileDialog {
    property bool allowsMany: false
    property url suggestion // with one, it asks where to save
    property list<url> chosen
    property bool isAnswered: false
    readonly property bool saves: String(suggestion) !== ""

    fileMode: saves ? FileDialog.SaveFile : allowsMany ? FileDialog.OpenFiles : FileDialog.OpenFile
    onAccepted: { chosen = selectedFiles; isAnswered = true }
    onRejected: isAnswered = true
    Component.onCompleted: if (saves) selectedFile = suggestion
}
