import Ivra.Framework.UI
import Ivra.UI

TutorialStepLayout {
    title: Res.Get("Tutorial.Start.Title")
    text: Res.Get("Tutorial.Start.Content")
}
