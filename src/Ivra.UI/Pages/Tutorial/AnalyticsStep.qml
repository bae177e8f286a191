import QtQuick
import Ivra.Framework.UI
import Ivra.UI

TutorialStepLayout {
    id: root
    icon: "insights"

    AnalyticsControl { id: agreement; width: parent.width; height: Math.min(contentHeight, root.roomForContent) }
    // The end has to stay in sight for a moment: a text that is not laid out yet seems to fit.
    Timer { interval: Style.quick; running: agreement.isEndVisible; onTriggered: root.viewModel.OnAgreementRead() }
}
