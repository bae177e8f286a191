pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.ActivitiesPlugin

// Takes the item back from whoever presents it, or chooses who presents it.
Item {
    id: root
    required property PresenterPicker picker
    readonly property string mode: picker.isPresented ? "Activity.Presenter.Stop." : "Activity.Presenter.Start."

    Column {
        id: heading
        x: Style.gapS; y: Style.gapS
        width: parent.width - 2 * x
        spacing: Style.gapXS
        Label { width: parent.width; text: Res.Get(root.mode + "Title"); font: Style.label }
        Label { width: parent.width; text: root.picker.isPresented ? root.picker.presenterName : Res.Get(root.mode + "Instructions"); font: Style.caption; color: Style.textSoft; wrapMode: Text.Wrap; maximumLineCount: 3 }
    }
    TextButton {
        anchors { bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
        visible: root.picker.isPresented
        kind: TextButton.Primary
        acceptsPen: false
        text: Res.Get("Activity.Presenter.Stop.ActionLabel")
        onClicked: root.picker.Stop()
    }
    Icon { anchors.centerIn: people; visible: people.visible && people.count === 0; name: "groups"; size: Style.iconLarge; color: Style.textSoft }
    ScrollList {
        id: people
        anchors { fill: parent; topMargin: heading.y + heading.height + Style.gapS }
        visible: !root.picker.isPresented
        model: root.picker.people

        delegate: BoardButton {
            id: person
            required property CandidateViewModel modelData
            width: people.width
            height: 56
            accessibleName: modelData.name
            onClicked: root.picker.Start(modelData)

            Rectangle {
                id: badge
                anchors.verticalCenter: parent.verticalCenter
                x: Style.gapS
                width: 40; height: 40; radius: 20
                color: Style.legible(person.modelData.color, Style.text, 4.5)
                Label { anchors.centerIn: parent; maximumLineCount: 1; text: person.modelData.shortName; font: Style.label }
            }
            Label {
                anchors { left: badge.right; leftMargin: Style.gapS; right: parent.right; verticalCenter: parent.verticalCenter }
                maximumLineCount: 1
                text: person.modelData.name
                font: Style.action
            }
        }
    }
}
