pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Common
import Ivra.Framework.UI

// The quiz has one size, and is scaled to the item's: so a pinch lays nothing out.
ItemView {
    id: root
    required property QuizzViewModel viewModel
    readonly property int corner: 96 // where the board's own buttons lie

    color: look.ground
    isInitialized: viewModel.currentPage.film?.isReady ?? true

    QuizzLook {
        id: look
        baseColor: root.viewModel.baseColor
        lightColor: root.viewModel.lightColor
        darkColor: root.viewModel.darkColor
        textColor: root.viewModel.textColor
    }
    Picture { id: background; anchors.fill: parent; source: root.viewModel.background; radius: root.cornerRadius }
    Rectangle { anchors.fill: parent; visible: background.hasPicture; radius: root.cornerRadius; color: Style.alpha(look.ground, 0.6) }

    TabFence {
        id: quiz
        width: 960; height: 540
        x: (root.width - width * scale) / 2
        y: (root.height - height * scale) / 2
        scale: Math.min(root.width / width, root.height / height)
        transformOrigin: Item.TopLeft

        Repeater {
            model: root.viewModel.pages
            QuizzPageFrame {
                required property QuizzPageViewModelBase modelData
                width: quiz.width; height: quiz.height
                viewModel: modelData
                colors: look
                direction: root.viewModel.direction
                radius: root.cornerRadius / quiz.scale
                onGone: root.viewModel.Drop(modelData)
            }
        }

        Row { // clear of the board's own buttons, which lie on the right
            id: heading
            readonly property real room: quiz.width - x - 2 * root.corner - (link.visible ? link.width + spacing : 0)
            z: 2
            x: Style.gapXL; y: Style.gapM
            height: Style.touch
            spacing: Style.gapM

            Item {
                width: label.width * label.scale; height: parent.height
                visible: root.viewModel.showProgressBar
                Label {
                    id: label
                    objectName: "quizLabel"
                    anchors.verticalCenter: parent.verticalCenter
                    width: Math.min(implicitWidth, heading.room * (section.visible ? 0.65 : 1) / scale)
                    scale: root.viewModel.titleSize
                    transformOrigin: Item.Left
                    text: root.viewModel.label
                    font: Style.heading
                    color: look.text
                }
            }
            Label {
                id: section
                objectName: "pageTitle"
                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(implicitWidth, heading.room * 0.35 - heading.spacing)
                visible: text !== "" && root.viewModel.showProgressBar
                text: root.viewModel.title
                font: Style.action
                color: look.softText
            }
            BoardButton {
                id: link
                objectName: "link"
                readonly property var picture: root.viewModel.currentPage.linkVisual
                visible: root.viewModel.currentPage.hasLink
                radius: height / 2
                acceptsPen: true
                overPaper: !look.dark
                fill: look.card
                accessibleName: Res.Get("Quiz.OpenLink")
                onClicked: root.viewModel.OpenLink(link)
                Icon { anchors.centerIn: parent; visible: !linkPicture.hasPicture; name: "link"; color: look.text }
                ImageEx { id: linkPicture; anchors { fill: parent; margins: Style.gapS } source: link.picture }
            }
        }

        Item {
            id: bar
            readonly property real mostShift: Math.max(0, quiz.width - 2 * root.corner - back.width - onwards.width)
            readonly property real shift: Math.min(root.viewModel.menuShift / quiz.scale, mostShift)
            z: 2
            x: root.corner + (root.viewModel.isMenuLeft ? shift : 0); y: quiz.height - height - Style.gapM
            width: quiz.width - 2 * root.corner - shift
            height: Style.control

            Item {
                id: back
                width: previous.width; height: previous.height
                Component.onCompleted: root.viewModel.AttachButtons(this)
                QuizzButton {
                    id: previous
                    objectName: "previous"
                    visible: root.viewModel.showCommandButtons && root.viewModel.showPreviousButton
                    enabled: root.viewModel.previousCommandEnabled
                    colors: look
                    icon: "arrow_back"
                    text: Res.Get("Quiz.Previous")
                    onClicked: root.viewModel.Previous()
                }
            }
            QuizzProgressBar {
                readonly property real room: parent.width - back.width - onwards.width - 2 * Style.gapM
                anchors.verticalCenter: parent.verticalCenter
                x: back.width + Style.gapM + (room - width) / 2
                width: Math.min(360, room)
                visible: root.viewModel.showProgressBar && room > 2 * height
                colors: look
                steps: root.viewModel.progressBarSteps
                current: root.viewModel.currentStep
            }
            Row {
                id: onwards
                anchors.right: parent.right
                visible: root.viewModel.showCommandButtons
                spacing: Style.gapM
                Component.onCompleted: root.viewModel.AttachButtons(this)
                QuizzButton {
                    objectName: "next"
                    visible: root.viewModel.showNextButton
                    enabled: root.viewModel.nextCommandEnabled
                    isPrimary: !root.viewModel.showValidateButton
                    isCompact: root.viewModel.showValidateButton
                    colors: look
                    icon: "arrow_forward"
                    isIconLast: true
                    text: root.viewModel.nextText
                    onClicked: root.viewModel.Next()
                }
                QuizzButton {
                    objectName: "validate"
                    visible: root.viewModel.showValidateButton
                    enabled: root.viewModel.validateCommandEnabled
                    isPrimary: true
                    colors: look
                    icon: "check"
                    text: Res.Get("Quiz.Validate")
                    onClicked: root.viewModel.Validate()
                }
            }
        }
    }
}
