import Ivra.Framework.UI
import Ivra.UI

TutorialStepLayout {
    icon: "cloud"
    title: Res.Get("Tutorial.Cloud.Title")
    text: Res.Get("Tutorial.Cloud.Content")
}
