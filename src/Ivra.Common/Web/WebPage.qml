import QtQuick
import QtWebEngine

// A page of the web. It reaches no file, opens no window or dialog, and leaves nothing on the disk.
// A view that names this type loads the engine: give it a file of its own, and call PrepareWebEngine first.
WebEngineView {
    id: root
    // Runs in each page before the page's own, and has send(name, text), which arrives as `message`.
    property string script
    readonly property string messagePrefix: "kova-message:"
    readonly property int abortedError: -3 // another navigation took its place, or it was refused here
    signal loaded
    signal failed(string reason)
    signal message(url origin, string name, string text)

    // With `html`, that is shown as if it came from the address.
    function open(address: url, html: string) {
        // A prompt is the one way out of a page for which the engine itself names the origin.
        userScripts.collection = [{ // qmllint disable
            name: "host",
            injectionPoint: WebEngineScript.DocumentCreation,
            worldId: WebEngineScript.MainWorld,
            sourceCode: `(send => {${script}})((ask => (name, text) => { ask('${messagePrefix}' + name, encodeURIComponent(text)) })(prompt.bind(window)))`,
        }]
        if (html !== "") loadHtml(html, address)
        else url = address
    }

    settings { localContentCanAccessFileUrls: false; errorPageEnabled: false; unknownUrlSchemePolicy: WebEngineSettings.DisallowUnknownUrlSchemes }
    touchHandleDelegate: Item {} // without one, a finger that rests on text crashes the engine

    onLoadingChanged: info => {
        if (info.status === WebEngineView.LoadSucceededStatus) loaded()
        else if (info.status === WebEngineView.LoadFailedStatus && info.errorCode !== abortedError) failed(`${info.errorCode} ${info.errorString}`)
    }
    onRenderProcessTerminated: (status, exitCode) => failed(`The page's process ended with ${exitCode}`)
    onNavigationRequested: request => { if (!/^(https?|data|about):/.test(request.url.toString())) request.reject() }
    onJavaScriptDialogRequested: request => {
        request.accepted = true
        if (request.message.startsWith(messagePrefix))
            message(request.securityOrigin, request.message.slice(messagePrefix.length), decodeURIComponent(request.defaultText))
        request.dialogReject()
    }
    onFileDialogRequested: request => { request.accepted = true; request.dialogReject() }
    onAuthenticationDialogRequested: request => { request.accepted = true; request.dialogReject() }
    onColorDialogRequested: request => { request.accepted = true; request.dialogReject() }
    onContextMenuRequested: request => request.accepted = true
    onTouchSelectionMenuRequested: request => request.accepted = true
    onTooltipRequested: request => request.accepted = true
}
