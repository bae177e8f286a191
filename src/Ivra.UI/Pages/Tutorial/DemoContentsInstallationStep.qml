import Ivra.Framework.UI
import Ivra.UI

TutorialStepLayout {
    id: root
    icon: "download"
    title: Res.Get("Tutorial.DemoContents.InProgress")

    Progress { width: parent.width; overPaper: true; value: root.viewModel.progress }
    Label { width: parent.width; height: Style.icon; text: root.viewModel.status; font: Style.label; color: Style.inkSoft }
}
