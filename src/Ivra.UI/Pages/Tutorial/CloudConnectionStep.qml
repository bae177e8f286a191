import Ivra.Framework.UI
import Ivra.UI

TutorialStepLayout {
    icon: "cloud_sync"
    title: Res.Get("Tutorial.Cloud.InProgress")

    Progress { width: parent.width; overPaper: true }
}
