import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// What visitors see of a kiosk whose content is away.
Item {
    id: root
    required property SourceViewModel viewModel

    Notice {
        anchors { centerIn: parent; verticalCenterOffset: -Style.gapPage }
        width: Math.min(584, root.width)
        icon: "layers"
        text: Res.Get("StartPage.AwaitedContent")
        advice: Res.Get("StartPage.AwaitedContent.Advice")
    }
}
