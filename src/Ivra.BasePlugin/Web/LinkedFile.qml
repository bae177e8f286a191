import QtQuick
import Ivra.Common

// Downloads what a link of a page leads to, as only the engine has all sign-ins. The page stays where it is.
WebPage {
    id: root
    required property url link
    property int redirects: 0
    signal found(var download)

    // From a page of the file's own site, a link downloads also what the engine would show.
    function download(address: url) { open(address, "<a download href></a><script>document.links[0].click()</script>") }

    visible: false
    onNavigationRequested: request => { // another site has the file
        if (request.url.toString().startsWith("data:")) return
        request.reject()
        if (++redirects > 20) failed("")
        else download(request.url)
    }
    onDownloadRequested: download => { found(download); destroy() }
    onFailed: destroy()
    Component.onCompleted: download(link)
}
