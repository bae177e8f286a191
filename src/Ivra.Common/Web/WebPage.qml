import QtQuick
import QtWebEngine

// A page of the web. It reaches no file, opens no window or dialog, and leaves nothing on the disk.
// A view that names this type loads the engine: give it a file of its own, and call PrepareWebEngine first.
WebEngineView {
    id: root
    // Runs in each page before the page's own, and has send(name, text), which gives what `answer` does.
    property string script
    property bool scriptRunsInFrames: false
    // Each runs by itself in every page, once that is read.
    property var pageScripts: []
    // Gets the origin of the frame that calls, as the engine knows it. The page stands still meanwhile.
    // Without an answer, `send` gives null.
    property var answer: (origin, name, text) => message(origin, name, text)
    // What a page's alert, confirm or prompt becomes. It has to answer in the end.
    property var showDialog: request => request.dialogReject()
    // Likewise, where a server asks for a name and a password.
    property var askSignIn: request => request.dialogReject()
    // Likewise, where a page wants files of the user's.
    property var chooseFiles: request => request.dialogReject()
    // Whether what a server sends with a status of 400 or more is a page all the same.
    property var showsRefusals: (address, status) => false
    readonly property string messagePrefix: "kova-message:"
    readonly property int statusDomain: 7 // of an error that is only the answer's status
    readonly property int abortedError: -3 // another navigation took its place, or it was refused here
    signal message(url origin, string name, string text) // for pages that need no answer
    signal loaded
    signal failed(string reason)
    signal downloadRequested(var download) // raised by the engine's module, which knows whose file it is
    signal stopped // a load came to nothing, and the page stays as it was

    // A prompt is the one way out of a page for which the engine itself names the origin.
    function bridge(code: string): string {
        return `(send => {${code}})((ask => (name, text) => ask('${messagePrefix}' + name, text))(prompt.bind(window)))`
    }
    // With `html`, that is shown as if it came from the address.
    function open(address: url, html: string) {
        const onReady = pageScripts.map((code, index) => ({
            name: "page" + index,
            injectionPoint: WebEngineScript.DocumentReady,
            worldId: WebEngineScript.MainWorld,
            sourceCode: code,
        }))
        userScripts.collection = [{ // qmllint disable
            name: "host",
            injectionPoint: WebEngineScript.DocumentCreation,
            worldId: WebEngineScript.MainWorld,
            runOnSubframes: scriptRunsInFrames, // unlike the property of WebEngineScript
            sourceCode: bridge(script),
        }, ...onReady]
        if (html !== "") loadHtml(html, address)
        else url = address
    }

    // The engine draws in an item of its own, which it takes out of the page when the page's process ends. It crashes if a
    // hidden page's item becomes visible by that: so that is hidden, too.
    onVisibleChanged: hideWithPage()
    onChildrenChanged: hideWithPage()
    function engineItems() { return Array.from(children).filter(part => String(part).startsWith("QtWebEngineCore::")) }
    function hideWithPage() { for (const part of engineItems()) part.visible = visible }

    // The engine's pixels are jagged where they don't lie straight, unless a layer smooths them. The clear pixels around
    // it make its own edges smooth.
    property bool isStraight: true
    layer { enabled: !isStraight; smooth: true; sourceRect: Qt.rect(-1, -1, width + 2, height + 2) }
    Connections {
        target: root.Window.window
        function onAfterAnimating() { // no binding hears of an ancestor's turn
            const edge = root.mapToItem(null, 0, 0, root.width, 0)
            root.isStraight = Math.min(edge.width, edge.height) < 0.5
        }
        // Whoever ends typing takes the focus from the engine's own item. The page would still count as typed on, and the
        // engine crashes if it passes on a Tab key later, as a busy page does: within the page, that item keeps the focus.
        function onActiveFocusItemChanged() {
            if (root.Window.activeFocusItem === root) root.focus = false
            for (const part of root.engineItems()) part.focus = true
        }
    }

    settings { defaultTextEncoding: "utf-8"; localContentCanAccessFileUrls: false; errorPageEnabled: false; unknownUrlSchemePolicy: WebEngineSettings.DisallowUnknownUrlSchemes }
    touchHandleDelegate: Item {} // without one, a finger that rests on text crashes the engine

    onLoadingChanged: info => {
        if (info.status === WebEngineView.LoadSucceededStatus) loaded()
        else if (info.errorDomain === statusDomain && showsRefusals(info.url, info.errorCode)) loaded()
        else if (info.status === WebEngineView.LoadFailedStatus && info.errorCode !== abortedError) failed(`${info.errorCode} ${info.errorString}`)
        else if (info.status !== WebEngineView.LoadStartedStatus) stopped()
    }
    onRenderProcessTerminated: (status, exitCode) => failed(`The page's process ended with ${exitCode}`)
    onNavigationRequested: request => { if (!/^(https?|data|about|blob):/.test(request.url.toString())) request.reject() }
    onJavaScriptDialogRequested: request => {
        request.accepted = true
        if (!request.message.startsWith(messagePrefix)) return showDialog(request)
        const reply = answer(request.securityOrigin, request.message.slice(messagePrefix.length), request.defaultText)
        if (reply === undefined) request.dialogReject()
        else request.dialogAccept(reply)
    }
    onFileDialogRequested: request => { request.accepted = true; chooseFiles(request) }
    onAuthenticationDialogRequested: request => { request.accepted = true; askSignIn(request) }
    onColorDialogRequested: request => { request.accepted = true; request.dialogReject() }
    onContextMenuRequested: request => request.accepted = true
    onTouchSelectionMenuRequested: request => request.accepted = true
    onTooltipRequested: request => request.accepted = true
}
