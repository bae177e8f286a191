import QtQuick
import QtQuick.Dialogs

FolderDialog {
    property var chosen: [] // addresses, as texts
    property bool isAnswered: false

    onAccepted: { chosen = [String(selectedFolder)]; isAnswered = true }
    onRejected: isAnswered = true
}
