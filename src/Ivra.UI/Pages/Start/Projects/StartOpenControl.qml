import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// The saved projects of a source, below the means to find one.
Item {
    id: root
    required property StartPageViewModel page
    required property ProjectListViewModel viewModel
    readonly property bool isSearching: viewModel.isSearching

    component Selector: Row {
        id: selector
        property alias label: caption.text
        property alias choices: box.model
        property alias currentIndex: box.currentIndex
        property alias boxWidth: box.width
        signal chosen(int index)

        spacing: Style.gapM

        Label { id: caption; anchors.verticalCenter: parent.verticalCenter; font: Style.label; color: Style.textSoft }
        DropDown { id: box; accessibleName: caption.text; objectName: caption.text; onChosen: index => selector.chosen(index) }
    }

    function suggest() {
        if (!field.editing) return // one was chosen
        suggestions.names = viewModel.SearchProjects(field.text)
        if (field.text === "") suggestions.close()
        else suggestions.open()
        suggestions.keepOpen()
    }
    function submit(text: string) {
        suggestions.close()
        field.text = text
        grid.forceActiveFocus()
        viewModel.SubmitSearch(text)
    }

    onIsSearchingChanged: {
        field.text = ""
        suggestions.close()
        if (isSearching) field.input.forceActiveFocus()
        else grid.forceActiveFocus()
    }

    Flow {
        id: bar
        width: parent.width
        spacing: Style.gapL

        RoundButton {
            visible: root.Window.width >= 880 || root.isSearching
            icon: root.isSearching ? "close" : "search"
            accessibleName: Res.Get(root.isSearching ? "StartPage.SearchProjects.Close" : "StartPage.SearchProjects.Open")
            onClicked: root.viewModel.ToggleSearch()
        }
        TextField {
            id: field
            visible: root.isSearching
            width: Math.min(584, root.width - Style.control) - Style.gapL
            icon: "search"
            roomBelow: 8 * Style.touch
            placeholder: Res.Get("StartPage.SearchProjects.Placeholder")
            onAccepted: root.submit(text)
            onEdited: () => Qt.callLater(root.suggest) // a tap on a suggestion first completes the word, and means what it was on

            DropDownMenu {
                id: suggestions
                property var names: []

                width: field.width
                focus: false // typing goes on
                model: names.length > 0 ? names : [Res.Get("StartPage.SearchProjects.NoResult")]
                onChosen: index => {
                    if (names.length > 0) return root.submit(names[index])
                    root.viewModel.OnNoResultChosen()
                    field.text = ""
                    field.input.forceActiveFocus()
                }
            }
        }
        Selector {
            visible: !root.isSearching && root.Window.width >= 880
            label: Res.Get("StartPage.SortBy")
            choices: [Res.Get("StartPage.SortByDate"), Res.Get("StartPage.SortByCreationDate"), Res.Get("StartPage.SortByUniverse"),
                      Res.Get("StartPage.SortByName"), Res.Get("StartPage.SortByCreationAuthor")]
            currentIndex: root.page.sortByIndex
            onChosen: index => root.page.sortByIndex = index
        }
        Selector {
            visible: !root.isSearching && root.Window.width >= 1080
            label: Res.Get("StartPage.Author")
            choices: [Res.Get("StartPage.AuthorAll"), Res.Get("StartPage.AuthorMe"), Res.Get("StartPage.AuthorOthers")]
            boxWidth: 200
            currentIndex: root.page.authorIndex
            onChosen: index => root.page.authorIndex = index
        }
    }
    TileGrid {
        id: grid
        objectName: "projectGridView"
        anchors { fill: parent; topMargin: bar.height + Style.gapXL; rightMargin: -Style.gapL }
        rows: root.viewModel.projectGroups
        tileView: Qt.resolvedUrl("ProjectTile.qml")
    }
    Notice {
        anchors { centerIn: parent; verticalCenterOffset: -Style.gapPage }
        visible: text !== ""
        icon: root.isSearching ? "search_off" : "inbox"
        text: root.viewModel.emptyText
    }
}
