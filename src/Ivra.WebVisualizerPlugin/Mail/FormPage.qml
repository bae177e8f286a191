pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.WebVisualizerPlugin

Item {
    id: root
    required property MailFormViewModel viewModel

    ScrollArea {
        id: area
        anchors { left: parent.left; right: parent.right; top: parent.top; bottom: footer.top; bottomMargin: Style.gapM }
        overPaper: true
        contentHeight: fields.height

        Grid {
            id: fields
            readonly property real columnWidth: (area.width - Style.gapM - (count - 1) * spacing) / count
            readonly property int count: area.width < 640 ? 1 : 2
            columns: count
            spacing: Style.gapL

            Column {
                id: column
                width: fields.columnWidth
                spacing: Style.gapM

                LabelledTextField {
                    width: parent.width
                    overPaper: true
                    header: Res.Get("ExportTarget.WebShare.From")
                    error: root.viewModel.isSenderWrong ? Res.Get("ExportTarget.WebShare.IncorrectFormat") : ""
                    text: root.viewModel.sender
                    onEdited: text => root.viewModel.sender = text
                }
                Column {
                    width: parent.width
                    spacing: Style.gapS

                    LabelledTextField {
                        objectName: "recipient"
                        width: parent.width
                        overPaper: true
                        header: Res.Get("ExportTarget.WebShare.To")
                        text: root.viewModel.lastRecipientEmail
                        onEdited: text => root.viewModel.TypeRecipient(text)
                        onAccepted: root.viewModel.TryAddLastRecipient()
                        onEditingFinished: root.viewModel.TryAddLastRecipient()
                    }
                    Flow {
                        width: parent.width
                        spacing: Style.gapS

                        Repeater {
                            model: root.viewModel.recipientEmails

                            Rectangle {
                                id: token
                                required property EmailViewModel modelData
                                required property int index
                                width: Math.min(column.width, Math.max(address.implicitWidth, modelData.isValid ? 0 : problem.implicitWidth) + Style.gapM + remove.width)
                                height: Style.touch
                                radius: height / 2
                                color: Style.paperWash
                                border { width: modelData.isValid ? 0 : 2; color: Style.danger }

                                Column {
                                    anchors { left: parent.left; leftMargin: Style.gapM; right: remove.left; verticalCenter: parent.verticalCenter }
                                    Label { id: address; width: parent.width; text: token.modelData.email; font: Style.label; color: Style.ink }
                                    Label { id: problem; width: parent.width; visible: !token.modelData.isValid; text: Res.Get("ExportTarget.WebShare.IncorrectFormat"); font: Style.caption; color: Style.danger }
                                }
                                RoundButton {
                                    id: remove
                                    anchors { right: parent.right; verticalCenter: parent.verticalCenter }
                                    overPaper: true
                                    hasBackground: false
                                    icon: "close"
                                    accessibleName: Res.Get("ExportTarget.WebShare.RemoveRecipient") + " " + token.modelData.email
                                    onClicked: root.viewModel.RemoveRecipient(token.index)
                                }
                            }
                        }
                    }
                }
                LabelledTextField {
                    width: parent.width
                    overPaper: true
                    header: Res.Get("ExportTarget.WebShare.Subject")
                    text: root.viewModel.subject
                    onEdited: text => root.viewModel.subject = text
                }
            }
            Column {
                width: fields.columnWidth
                spacing: Style.gapM
                LabelledTextField {
                    width: parent.width
                    overPaper: true
                    multiline: true
                    minHeight: 176
                    header: Res.Get("ExportTarget.WebShare.Message")
                    text: root.viewModel.message
                    onEdited: text => root.viewModel.message = text
                }
                Column {
                    width: parent.width
                    spacing: Style.gapS
                    visible: root.viewModel.signature !== null

                    Label { text: Res.Get("ExportTarget.WebShare.Signature"); font: Style.label; color: Style.ink }
                    Pressable {
                        objectName: "signatureOverview"
                        width: parent.width
                        height: Math.max(Style.control, summary.height + 2 * Style.gapM)
                        overPaper: true
                        fill: Style.paperWash
                        accessibleName: Res.Get("ExportTarget.WebShare.Signature")
                        command: root.viewModel.editSignatureCommand

                        Label {
                            id: summary
                            readonly property bool isComplete: root.viewModel.signature?.isValid ?? true
                            anchors { left: parent.left; right: edit.left; margins: Style.gapM; verticalCenter: parent.verticalCenter }
                            text: isComplete ? root.viewModel.signature?.summary ?? "" : Res.Get("ExportTarget.WebShare.SignatureError")
                            font: Style.label
                            color: isComplete ? Style.ink : Style.danger
                            wrapMode: Text.Wrap
                        }
                        Icon { id: edit; anchors { right: parent.right; rightMargin: Style.gapM; verticalCenter: parent.verticalCenter } name: "edit"; color: Style.inkSoft }
                    }
                }
            }
        }
    }
    Item {
        id: footer
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: Style.control

        Label {
            anchors { left: parent.left; right: send.left; rightMargin: Style.gapM; verticalCenter: parent.verticalCenter }
            text: root.viewModel.documentsCount + " · " + root.viewModel.size
            font: Style.label
            color: Style.inkSoft
        }
        TextButton {
            id: send
            objectName: "sendButton"
            anchors.right: parent.right
            overPaper: true
            kind: TextButton.Primary
            icon: "send"
            text: Res.Get("ExportTarget.WebShare.Send")
            command: root.viewModel.sendCommand
        }
    }
}
