pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI

// What a page says or asks, inside its item: it holds up nobody else. The page waits for the answer.
Rectangle {
    id: root
    property var request: null // the engine's; null while the page asks nothing
    property bool asksText: false
    property bool asksSignIn: false
    property bool asksPermission: false
    property bool canRefuse: true
    property string speaker // who says it; empty where the text is the program's own
    property string text
    readonly property bool isOpen: request !== null
    property var waiting: [] // what else it asks: it doesn't wait for each answer

    function ask(about: var, kind: string, from: string, message: string, preset: string) {
        if (isOpen) return waiting.push([about, kind, from, message, preset])
        speaker = from
        text = message
        asksText = kind === "prompt"
        asksSignIn = kind === "signIn"
        asksPermission = kind === "permission"
        canRefuse = kind !== "alert"
        input.text = preset
        password.text = ""
        request = about
    }
    function accept() {
        const asked = request
        request = null
        if (!asked) return
        if (asksSignIn) asked.dialogAccept(input.text, password.text)
        else if (asksText) asked.dialogAccept(input.text)
        else asked.dialogAccept()
        askNext()
    }
    function refuse() { end(asked => asked.dialogReject()) }
    function end(answer: var) {
        const asked = request
        request = null
        if (asked) answer(asked)
        askNext()
    }
    function askNext() {
        if (waiting.length > 0) ask(...waiting.shift())
    }
    // The page is gone, and nobody has refused.
    function close() {
        while (isOpen) end(asked => { if (asked.dialogLeft) asked.dialogLeft(); else asked.dialogReject() })
    }

    visible: isOpen
    color: Style.scrim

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
                visible: root.speaker !== ""
                Icon { id: globe; name: "language"; size: parent.height; color: Style.ink }
                // A host's end tells whose it is.
                Label { x: globe.width + Style.gapS; width: parent.width - x; height: parent.height; verticalAlignment: Text.AlignVCenter; text: root.speaker; elide: Text.ElideLeft; font: Style.label; color: Style.ink }
            }
            Label { width: parent.width; text: root.text; wrapMode: Text.Wrap; maximumLineCount: 10; elide: Text.ElideRight; color: Style.ink }
            TextField {
                id: input
                width: parent.width
                visible: root.asksText || root.asksSignIn
                overPaper: true
                accessibleName: root.asksSignIn ? Res.Get("Web.SignIn.Name") : root.text
                placeholder: root.asksSignIn ? Res.Get("Web.SignIn.Name") : ""
                onAccepted: root.accept()
            }
            TextField {
                id: password
                width: parent.width
                visible: root.asksSignIn
                overPaper: true
                input.echoMode: TextInput.Password
                placeholder: Res.Get("Web.SignIn.Password")
                onAccepted: root.accept()
            }
            Row {
                anchors.right: parent.right
                spacing: Style.gapS
                TextButton { visible: root.canRefuse; overPaper: true; acceptsPen: false; text: Res.Get(root.asksPermission ? "Web.Refuse" : "Cancel"); onClicked: root.refuse() }
                TextButton { overPaper: true; acceptsPen: false; kind: TextButton.Primary; text: Res.Get(root.asksPermission ? "Web.Allow" : "Web.Accept"); onClicked: root.accept() }
            }
        }
    }
}
