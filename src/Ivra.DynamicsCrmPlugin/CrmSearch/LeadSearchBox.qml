pragma ComponentBehavior: Bound
import QtQuick
import Ivra.DynamicsCrmPlugin
import Ivra.Framework.UI

// Finds records while somebody types, and lists them below.
Item {
    id: root
    required property CrmSearchViewModel viewModel

    implicitHeight: Style.control
    Component.onCompleted: box.getFocus()

    FieldFrame { anchors.fill: parent; overPaper: true; active: box.isFocused }
    Icon { x: Style.gapM; anchors.verticalCenter: parent.verticalCenter; name: "search"; color: Style.inkSoft }
    BoardTextBox {
        id: box
        objectName: "leadSearch"
        anchors { fill: parent; leftMargin: Style.touch; rightMargin: Style.gapM }
        verticalAlignment: Text.AlignVCenter
        textAlignment: Text.AlignLeft
        enableFocusByTouch: true
        maxLength: 200
        accessibleName: root.viewModel.searchLabel
        onEdited: text => root.viewModel.Search(text)
        onAccepted: root.viewModel.Search(text)
    }
    Label {
        anchors.fill: box
        visible: box.text === ""
        verticalAlignment: Text.AlignVCenter
        text: Res.Get("CrmSearch.SearchExamples")
        color: Style.inkSoft
    }
    ItemFlyout {
        id: suggestions
        readonly property int count: root.viewModel.results.count
        onCountChanged: count > 0 ? open() : close()
        contentWidth: root.width - 2 * Style.gapS
        contentHeight: Math.min(4.5, count) * Style.row
        staysInItem: true

        ScrollList {
            model: root.viewModel.results
            delegate: ListRow {
                required property CrmResultViewModel modelData
                required property int index
                width: ListView.view.width
                text: modelData.title
                details: modelData.details
                onClicked: root.viewModel.ChooseLead(index)
            }
        }
    }
}
