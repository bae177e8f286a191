pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

BarPage {
    id: root
    required property ActivitiesDashboardViewModel viewModel

    component Step: Column {
        required property int shownIn
        width: root.inner
        visible: root.viewModel.sessionState === shownIn
        spacing: Style.gapS
    }
    component Explanation: Column {
        property alias icon: glyph.name
        property alias text: sentence.text
        property alias color: glyph.color
        width: root.inner
        topPadding: Style.gapM
        bottomPadding: Style.gapS
        spacing: Style.gapS
        Icon { id: glyph; anchors.horizontalCenter: parent.horizontalCenter; name: "groups"; size: Style.iconLarge; color: Style.textSoft }
        Label { id: sentence; width: parent.width; font: Style.caption; color: Style.textSoft; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap }
    }
    component StartButton: TextButton {
        width: root.inner
        kind: TextButton.Primary
        text: Res.Get("Activities.Dashboard.StartAction")
        command: root.viewModel.startSessionCommand
    }

    Step {
        shownIn: ActivitiesDashboardViewModel.Introduction
        Explanation { text: Res.Get("Activities.Dashboard.Introduction") }
        StartButton {}
    }
    Step {
        shownIn: ActivitiesDashboardViewModel.Connecting
        Explanation { text: Res.Get("Activities.Dashboard.Connecting") }
        Progress { width: parent.width }
    }
    Step {
        shownIn: ActivitiesDashboardViewModel.Error
        Explanation { icon: root.viewModel.errorGlyph; color: Style.dangerOnDark; text: root.viewModel.errorMessage }
        StartButton {}
        TextButton {
            width: root.inner
            visible: root.viewModel.lastExceptionMessage !== ""
            kind: TextButton.Quiet
            text: Res.Get("Activities.Dashboard.Details")
            onClicked: cause.visible = !cause.visible
        }
        BarHeading { id: cause; visible: false; text: Res.Get("Activities.Dashboard.DetailedErrorTitle") + "\n" + root.viewModel.lastExceptionMessage }
    }
    Step {
        shownIn: ActivitiesDashboardViewModel.Connected
        BarButton { id: link; icon: "qr_code"; text: Res.Get("Activities.Dashboard.ShowLink"); command: root.viewModel.qrCodeCommand; commandParameter: link }
        BarButton { icon: "share"; text: Res.Get("Activities.Dashboard.ShareLink"); command: root.viewModel.shareCommand }
        Repeater {
            model: root.viewModel.dashboardActions

            BarButton {
                id: action
                required property var modelData
                required property int index
                width: root.inner
                visible: modelData.isVisible
                enabled: modelData.isEnabled
                icon: modelData.icon
                text: modelData.label
                onClicked: root.viewModel.Run(index, action)
            }
        }
        BarHeading {
            text: Res.FormatWithCount(root.viewModel.participants.count, "Activities.Dashboard.Participants",
                                      "Activities.Dashboard.OneParticipant", "Activities.Dashboard.NoParticipants")
        }
        // It is as high as all its rows, and has only those in view.
        Item {
            id: people
            readonly property real rowHeight: 36 + Style.gapS
            width: root.inner
            height: rowHeight * root.viewModel.participants.count

            ListView {
                id: list
                readonly property real scrolled: root.contentY - people.parent.y - people.y
                y: Math.max(0, Math.min(scrolled, people.height - height))
                width: parent.width
                height: Math.min(root.height, people.height)
                contentY: y
                interactive: false
                cacheBuffer: 0
                model: root.viewModel.participants

                delegate: Item {
                    id: person
                    required property ParticipantViewModel modelData
                    width: root.inner
                    height: people.rowHeight

                    Rectangle {
                        id: badge
                        width: 36; height: 36; radius: 18
                        color: Style.legible(person.modelData.color, Style.text, 4.5)
                        Label { anchors.centerIn: parent; width: parent.width; horizontalAlignment: Text.AlignHCenter; maximumLineCount: 1; text: person.modelData.shortName; font: Style.caption }
                    }
                    Label { anchors { left: badge.right; leftMargin: 12; right: parent.right; verticalCenter: badge.verticalCenter } maximumLineCount: 1; text: person.modelData.name; font: Style.label }
                }
            }
        }
    }
}
