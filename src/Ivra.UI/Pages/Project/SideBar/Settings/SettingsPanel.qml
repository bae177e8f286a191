pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

BarPage {
    id: root
    required property SettingsPanelViewModel viewModel

    function textOf(key: string): string { return Res.Get("ProjectPage.SideBar.SettingsPanel." + key) }

    component Option: Toggle {
        width: root.inner
        font: Style.label
        Accessible.description: root.textOf(checked ? "Enabled" : "Disabled")
    }
    component Side: BarChoice {
        id: side
        width: (root.inner - Style.gapS) / 2
        height: Style.touch
        command: root.viewModel.changePresenterPositionCommand
        Label { anchors.centerIn: parent; text: side.accessibleName; font: Style.label; color: side.foreground }
    }

    Option { text: root.textOf("DocumentRotation"); checked: root.viewModel.enableItemRotation; onToggled: isOn => root.viewModel.ChangeItemRotation(isOn) }
    Option { text: root.textOf("TapeOnDocuments"); checked: root.viewModel.enableTape; onToggled: isOn => root.viewModel.ChangeTape(isOn) }
    BarHeading { text: root.textOf("PresenterPosition") }
    Row {
        spacing: Style.gapS
        opacity: root.viewModel.isPresenterLocked ? 0.5 : 1
        Side { accessibleName: Res.Get("PresenterPosition.LeftSide"); selected: root.viewModel.isPresenterPositionLeft; commandParameter: false }
        Side { accessibleName: Res.Get("PresenterPosition.RightSide"); selected: root.viewModel.isPresenterPositionRight; commandParameter: true }
    }
    BarHeading { visible: root.viewModel.explainsLock; text: Res.Get("PresenterPosition.Locked"); color: Style.warningOnDark }
    Column {
        width: root.inner
        visible: !root.viewModel.advancedSettingsDisabled
        spacing: Style.gapS
        BarHeading { text: root.textOf("Advanced") }
        BarButton { objectName: "saveAsButton"; visible: !root.viewModel.savingDisabled; icon: "save_as"; text: root.textOf("SaveAs"); command: root.viewModel.saveAsCommand }
        BarButton { icon: "receipt_long"; text: root.textOf("ShareApplicationTraces"); command: root.viewModel.shareAppTracesCommand }
    }
    BarHeading { visible: root.viewModel.isHelpEnabled; text: root.textOf("Help") }
    BarButton { visible: root.viewModel.isHelpEnabled; icon: "mail_outline"; text: root.textOf("SendFeedback"); command: root.viewModel.sendFeedbackCommand }
}
