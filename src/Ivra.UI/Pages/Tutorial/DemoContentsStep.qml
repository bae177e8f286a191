import QtQuick
import Ivra.Framework.UI
import Ivra.UI

TutorialStepLayout {
    icon: "auto_stories"
    title: Res.Get("Tutorial.DemoContents.Title")
    text: Res.Get("Tutorial.DemoContents.Content")

    Flow {
        width: parent.width
        spacing: Style.gapS

        Repeater {
            model: [
                Res.Get("Tutorial.DemoContents.Meeting"),
                Res.Get("Tutorial.DemoContents.Sales"),
                Res.Get("Tutorial.DemoContents.RealEstate"),
                Res.Get("Tutorial.DemoContents.Industry"),
                Res.Get("Tutorial.DemoContents.Banking"),
                Res.Get("Tutorial.DemoContents.Project"),
                Res.Get("Tutorial.DemoContents.Creativity"),
            ]

            Label {
                required property string modelData

                padding: Style.gapS; leftPadding: Style.gapM; rightPadding: Style.gapM
                text: modelData
                font: Style.label
                color: Style.accentDeep

                Rectangle { anchors.fill: parent; z: -1; radius: Style.radiusItem; color: Style.paperChosen }
            }
        }
    }
}
