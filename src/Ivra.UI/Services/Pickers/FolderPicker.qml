import QtQuick
import QtQuick.Dialogs

FolderDialog {
    property list<url> chosen
    property bool isAnswered: false

    onAccepted: { chosen = [selectedFolder]; isAnswered = true }
    onRejected: isAnswered = true
}
