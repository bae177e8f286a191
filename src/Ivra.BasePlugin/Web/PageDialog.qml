pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// What a page says or asks, inside its item: it holds up nobody else. The page waits for the answer.
Rectangle {
    id: root
    // What it asks: the `kind`, a `text`, who is the `speaker` unless that is the program itself, and perhaps a `preset` answer.
    // The `request` is the engine's, or has its functions; `dialogLeft` stands for a page that has gone unanswered.
    property var question: null
    property var waiting: [] // the page doesn't wait for each answer
    readonly property string kind: question?.kind ?? "" // "alert", "confirm", "prompt", "signIn" or "permission"
    readonly property bool isOpen: question !== null

    function ask(next: var) {
        waiting.push(next)
        if (!isOpen) askNext()
    }
    function askNext() {
        question = waiting.shift() ?? null
        input.text = question?.preset ?? ""
        password.text = ""
    }
    function accept() {
        end(asked => {
            if (asked.kind === "signIn") asked.request.dialogAccept(input.text, password.text)
            else if (asked.kind === "prompt") asked.request.dialogAccept(input.text)
            else asked.request.dialogAccept()
        })
    }
    function refuse() { end(asked => asked.request.dialogReject()) }
    function close() {
        while (isOpen) end(asked => { if (asked.request.dialogLeft) asked.request.dialogLeft(); else asked.request.dialogReject() })
    }
    function end(answer: var) {
        const asked = question
        question = null
        if (asked) answer(asked)
        if (!isOpen) askNext()
    }

    visible: isOpen
    color: Style.scrim
    onQuestionChanged: shield.restart()

    PressArea { anchors.fill: parent; acceptsPen: false }
    Card {
        anchors.centerIn: parent
        width: Math.min(440, root.width - 2 * Style.gapM)
        height: content.height + 2 * Style.gapL
        scale: Math.min(1, (root.height - 2 * Style.gapS) / height)
        radius: Style.radiusDialog

        Column {
            id: content
            x: Style.gapL; y: Style.gapL
            width: parent.width - 2 * Style.gapL
            spacing: Style.gapM

            Item {
                width: parent.width; height: Style.icon
                visible: Boolean(root.question?.speaker)
                Icon { id: globe; name: "language"; size: parent.height; color: Style.ink }
                // A host's end tells whose it is.
                Label { x: globe.width + Style.gapS; width: parent.width - x; height: parent.height; verticalAlignment: Text.AlignVCenter; text: root.question?.speaker ?? ""; elide: Text.ElideLeft; font: Style.label; color: Style.ink }
            }
            Label { width: parent.width; text: root.question?.text ?? ""; wrapMode: Text.Wrap; maximumLineCount: 10; elide: Text.ElideRight; color: Style.ink }
            TextField {
                id: input
                width: parent.width
                visible: root.kind === "prompt" || root.kind === "signIn"
                overPaper: true
                accessibleName: root.kind === "signIn" ? Res.Get("Web.SignIn.Name") : root.question?.text ?? ""
                placeholder: root.kind === "signIn" ? Res.Get("Web.SignIn.Name") : ""
                onAccepted: root.accept()
            }
            TextField {
                id: password
                width: parent.width
                visible: root.kind === "signIn"
                overPaper: true
                input.echoMode: TextInput.Password
                placeholder: Res.Get("Web.SignIn.Password")
                onAccepted: root.accept()
            }
            Row {
                anchors.right: parent.right
                spacing: Style.gapS
                TextButton { visible: root.kind !== "alert"; overPaper: true; acceptsPen: false; text: Res.Get(root.kind === "permission" ? "Web.Refuse" : "Cancel"); onClicked: root.refuse() }
                TextButton { overPaper: true; acceptsPen: false; kind: TextButton.Primary; text: Res.Get(root.kind === "permission" ? "Web.Allow" : "Web.Accept"); onClicked: root.accept() }
            }
        }
    }
    UnreadShield { id: shield; anchors.fill: parent; acceptsPen: false }
}
