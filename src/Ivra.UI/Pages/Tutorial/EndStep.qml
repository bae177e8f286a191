import Ivra.Framework.UI
import Ivra.UI

TutorialStepLayout {
    icon: "touch_app"
    title: Res.Get("Tutorial.End.Title")
    text: Res.Get("Tutorial.End.Ready")
}
