pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Window
import QtWebEngine
import Ivra.BasePlugin
import Ivra.Common

// The page of an item. What it may do and where it may go, its view-model decides.
WebPage {
    id: root
    required property WebViewModelBase viewModel
    required property PageFrame frame
    readonly property int ownWorld: 1 // out of reach of the page's scripts

    profile: viewModel.profile as WebEngineProfile
    backgroundColor: viewModel.pageColor
    audioMuted: viewModel.isCopy
    script: viewModel.startScript
    scriptRunsInFrames: true
    pageScripts: viewModel.pageScripts
    showsRefusals: (address, status) => !viewModel.IsFile(address) && ![502, 503, 504].includes(status) // its server is away
    chooseFiles: request => viewModel.OnFilesWanted(request)
    settings.pluginsEnabled: true // shows PDFs
    settings.fullScreenSupportEnabled: true
    settings.unknownUrlSchemePolicy: WebEngineSettings.AllowUnknownUrlSchemesFromUserInteraction // asks us, who refuse
    answer: (origin, name, text) => {
        if (name === "drawn") frame.OnFramesDrawn()
        else if (name === "moment") curtain.OnTold(Number(text))
        else return viewModel.OnMessage(origin, name, text)
    }

    property bool isStill: false // no other page is on its way
    onIsStillChanged: {
        if (!isStill) runJavaScript("isLeft = true", ownWorld)
        if (!viewModel.isCopy) isStill ? curtain.OnArrived() : curtain.OnLeaving()
    }
    // A busy engine passes on a page's first size late, and the page would see the next zoom without it.
    readonly property bool isLaid: viewModel.isCopy ? isStill : keepsSize || curtain.isLaid // a copy is laid out anew for its picture
    // Within a site, the next page has its size and zoom from the start. One that refreshes itself would only jump.
    property bool keepsSize: false
    readonly property bool isHeld: curtain.isDown
    property rect heldPart
    clip: !isHeld // it has its next size when the picture is taken
    layer.enabled: !isStraight && !isHeld // a layer lies above that picture
    readonly property PageCurtain curtain: PageCurtain {
        onIsDownChanged: {
            root.heldPart = Qt.rect(0, 0, root.width, root.height)
            if (root.GraphicsInfo.api === GraphicsInfo.Software) Open() // which takes no pictures
        }
        onAwaitedChanged: root.askForMoment()
    }
    onLoadProgressChanged: {
        if (loadProgress > 10) viewModel.OnAnswered() // the engine begins with that
        if (curtain.awaited === PageCurtain.ShowsSomething) askForMoment()
    }
    function askForMoment() {
        patience.interval = 20000
        if (curtain.awaited !== PageCurtain.HasItsSize) return tellOnceDrawn("moment", curtain.awaited)
        runJavaScript(`requestAnimationFrame(() => requestAnimationFrame(() => prompt('${messagePrefix}moment', '${curtain.awaited}')))`,
                      ownWorld, () => { if (!curtain.isLaid) patience.interval = 2000 }) // it tells soon, or can't tell anything
    }
    Timer { // for pages that can't tell, and for those that hang
        id: patience
        running: root.isHeld && root.isStill
        onTriggered: root.curtain.Open()
    }

    function tellOnceDrawn(message: string, moment: int) {
        // A new size and a new zoom arrive one after the other: the page has its old width before them, and again once both
        // are there. Its width is rounded to whole pixels, of which a small item has few.
        // Its pictures may be loaded and still not decoded, and it is drawn without them until then.
        runJavaScript(`(async () => {
            if (${moment === PageCurtain.ShowsSomething} && window.isLeft) return
            const nextFrame = () => new Promise(requestAnimationFrame)
            const isNear = (value, wanted) => Math.abs(value / wanted - 1) < 0.02
            const isLaid = () => isNear(innerWidth, ${width / zoomFactor}) && isNear(devicePixelRatio, ${zoomFactor * Screen.devicePixelRatio})
            for (let tries = 60; !isLaid() && tries > 0; --tries) await nextFrame()
            await Promise.allSettled([...document.images].filter(each => each.complete).map(each => each.decode()))
            for (let frame = 0; frame < 5; ++frame) await nextFrame() // the engine hands them over later
            prompt('${messagePrefix}${message}', '${moment}')
        })()`, ownWorld)
    }

    // Asks somebody what the page at that origin wants. The answer may come later.
    property var askPermission: (origin, what, answer) => answer(false)

    onNavigationRequested: request => {
        if (!viewModel.OnNavigationStarting(request.url, request.navigationType, request.isMainFrame, loadProgress)) return request.reject()
        if (!request.isMainFrame) return
        const siteOf = address => String(address).split("/", 3).join("/")
        keepsSize = (isStill ? isLaid : keepsSize) && siteOf(request.url) === siteOf(url) // a server may lead on
        isStill = false
    }
    onLoaded: { isStill = true; viewModel.OnNavigationCompleted(url, title, canGoBack, history.backItems) }
    onUrlChanged: if (isStill) viewModel.OnMovedWithin(url, title, canGoBack, history.backItems)
    onTitleChanged: if (isStill) viewModel.ShowTitle(title)
    onFailed: reason => { viewModel.OnNavigationFailed(reason, canGoBack); if (viewModel.failure === "") stopped() }
    onStopped: if (!loading) { isStill = true; viewModel.OnNavigationStopped(canGoBack) }
    onNewWindowRequested: request => viewModel.OnNewWindow(request.requestedUrl)
    onDownloadRequested: download => viewModel.OnDownload(download, history.items.rowCount() === 0)
    onFeaturePermissionRequested: (origin, feature) => {
        const answer = isAllowed => grantFeaturePermission(origin, feature, isAllowed)
        const what = new Map([
            [WebEngineView.MediaAudioCapture, "Microphone"],
            [WebEngineView.MediaVideoCapture, "Camera"],
            [WebEngineView.MediaAudioVideoCapture, "CameraAndMicrophone"],
            [WebEngineView.Geolocation, "Location"],
        ]).get(feature)
        if (viewModel.IsPermitted(origin) || !what) answer(viewModel.IsPermitted(origin))
        else askPermission(origin, what, answer)
    }
    onFullScreenRequested: request => request.accept() // it fills the item
    onCertificateError: error => viewModel.ToleratesCertificate() ? error.acceptCertificate() : error.rejectCertificate()
    onActiveFocusChanged: viewModel.FollowKeyboard()

    Connections {
        id: wishes
        target: root.viewModel
        function onNavigationWanted(address: url, html: string) { root.isStill = root.keepsSize = false; root.open(address, html) }
        function onFileWanted(link: url) { linkedFile.createObject(root, { link }) }
        function onScriptWanted(script: string) { root.runJavaScript(script) }
        function onBackWanted() { root.goBack() }
        function onFailureChanged() { if (root.viewModel.failure !== "") root.curtain.Open() }
        function onKeyboardWanted(isWanted: bool) {
            if (isWanted) root.forceActiveFocus()
            else if (root.activeFocus) root.focus = false
        }
    }
    Component {
        id: linkedFile
        LinkedFile {
            profile: root.profile
            onFound: download => root.viewModel.OnFile(link, download)
            onFailed: root.viewModel.OnFile(link, null)
        }
    }
    Connections {
        target: root.frame
        function onFramesWanted() { root.tellOnceDrawn("drawn", PageCurtain.IsDrawn) }
    }
    // A page that does not answer is ended: the engine cannot stop its script alone.
    Timer {
        property bool isWaiting: false
        running: root.viewModel.scriptTimeout > 0
        repeat: true
        interval: root.viewModel.scriptTimeout
        onTriggered: {
            if (isWaiting && !root.isAsking) return root.stuck()
            isWaiting = !root.isAsking
            if (isWaiting) root.runJavaScript("0", root.ownWorld, () => { isWaiting = false })
        }
    }
    property bool isAsking: false // a dialog of the page is open, and it waits for that
    signal stuck

    Repeater {
        model: root.viewModel.opensDevTools ? 1 : 0
        Item {
            Window {
                visible: true
                width: 1000; height: 700
                title: root.title
                WebEngineView { anchors.fill: parent; inspectedView: root; touchHandleDelegate: Item {} }
            }
        }
    }
    Component.onCompleted: viewModel.OnPageReady(frame)
    function leave() {
        wishes.target = null // it goes a little later, and what the view-model wants meanwhile is for the page in its place
        destroy()
    }
}
