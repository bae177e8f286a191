import QtQuick
import QtWebEngine
import Ivra.Common
import Ivra.Framework.UI
import Ivra.OutlookO365Plugin

Item {
    id: root
    required property OutlookViewModel viewModel

    WebPage {
        id: page
        objectName: "composePage"
        anchors.fill: parent
        opacity: loading && loadProgress < 50 ? 0 : 1
        profile: root.viewModel.profile as WebEngineProfile ?? WebEngine.defaultProfile
        script: root.viewModel.script
        Component.onCompleted: open(root.viewModel.webLink, "")
        onNavigationRequested: request => {
            if (!root.viewModel.IsOtherDraft(request.url)) return
            request.reject()
            Qt.callLater(open, root.viewModel.webLink, "")
        }
        onMessage: (origin, name) => root.viewModel.OnMessage(origin, name)
        onFailed: reason => root.viewModel.OnNavigationFailed(reason)
    }
    Progress { anchors.centerIn: parent; visible: page.opacity === 0; overPaper: true }
}
