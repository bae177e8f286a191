import QtQuick
import Ivra.Framework.UI
import Ivra.UI

Item {
    id: root
    required property StartPageViewModel viewModel

    Column {
        anchors.centerIn: parent
        width: parent.width - 2 * Style.gapPage
        spacing: Style.gapM

        Image { anchors.horizontalCenter: parent.horizontalCenter; source: "qrc:/Ivra/Framework/UI/Style/logo.svg"; sourceSize { width: 160; height: 160 } }
        Label { anchors.horizontalCenter: parent.horizontalCenter; topPadding: Style.gapM; text: root.viewModel.applicationName; font: Style.display }
        Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap; text: Res.Get("StartPage.Tagline"); color: Style.textSoft }
    }
    Label {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: Style.gapXL }
        text: root.viewModel.version
        font: Style.caption
        color: Style.textSoft
    }
}
