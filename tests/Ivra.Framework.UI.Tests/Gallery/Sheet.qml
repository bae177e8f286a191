import QtQuick
import Ivra.Framework.UI

Column {
    id: root
    property bool overPaper: false
    property var photo
    readonly property color ink: overPaper ? Style.ink : Style.text

    component Line: Row { spacing: Style.gapM }

    x: Style.gapPage; y: Style.gapL
    spacing: Style.gapM

    Label { text: "Room for ideas"; font: Style.display; color: root.ink }
    Line {
        Repeater {
            model: ["title", "heading", "body", "action", "label", "caption"]
            Label { required property string modelData; y: 32 - baselineOffset; text: modelData; font: Style[modelData]; color: root.ink }
        }
        InlineLabel { y: 32 - baselineOffset; color: root.ink; inlines: ["<plain> ", { text: "bold ", bold: true }, { text: "italic", italic: true }] }
    }
    Line {
        TextButton { text: "Primary"; kind: TextButton.Primary; overPaper: root.overPaper }
        TextButton { text: "Normal"; overPaper: root.overPaper; focus: !root.overPaper }
        TextButton { text: "Delete"; kind: TextButton.Danger; overPaper: root.overPaper }
        TextButton { text: "Disabled"; enabled: false; overPaper: root.overPaper }
        TextButton { text: "Quiet"; icon: "add"; kind: TextButton.Quiet; overPaper: root.overPaper }
    }
    Line {
        RoundButton { icon: "search"; overPaper: root.overPaper }
        RoundButton { icon: "filter_list"; checked: true; overPaper: root.overPaper }
        ChromeButton { y: 4; icon: "more_horiz"; buttonTheme: Style.theme }
        ToggleChromeButton { y: 4; icon: "star"; buttonTheme: Style.theme; isChecked: true }
        FontIconEx { y: 16; symbol: 0xE102; color: root.ink }
        Icon { y: 16; name: "M2,22 L12,2 L22,22 Z"; color: root.ink }
        ArcControl { y: 4; innerRadius: 16; arcThickness: 8; angle: 250; fill: root.overPaper ? Style.accent : Style.glow }
        Tab { y: 4; text: "Recent"; icon: "history"; selected: true; overPaper: root.overPaper }
        Tab { y: 4; text: "Shared"; overPaper: root.overPaper }
    }
    Line {
        Toggle { text: "Off"; overPaper: root.overPaper }
        Toggle { text: "On"; checked: true; overPaper: root.overPaper }
        CheckBox { text: "Loop"; overPaper: root.overPaper }
        CheckBox { text: "Mute"; checked: true; overPaper: root.overPaper }
        RadioButton { text: "Left"; overPaper: root.overPaper }
        RadioButton { text: "Right"; checked: true; overPaper: root.overPaper }
    }
    Line {
        TextField { width: 400; icon: "search"; placeholder: "Search projects"; overPaper: root.overPaper }
        TextField { width: 400; text: "Review"; error: "This name is taken. Choose another."; overPaper: root.overPaper }
    }
    Line {
        DropDown { objectName: root.overPaper ? "" : "languages"; width: 400; model: ["English", "Français"]; currentIndex: 0; overPaper: root.overPaper }
        TextBoxEx { width: 400; placeholder: "Add a description"; overPaper: root.overPaper }
    }
    Line {
        ListRow { width: 400; icon: "folder"; text: "Showroom"; details: "This device"; selected: true; overPaper: root.overPaper }
        ListRow { width: 400; icon: "cloud"; text: "Sales library"; details: "Northern region"; trailingIcon: "chevron_right"; overPaper: root.overPaper }
    }
    Line {
        Progress { y: 21; width: 400; value: 0.63; overPaper: root.overPaper }
        SliderEx { width: 400; value: 0.4; overPaper: root.overPaper }
    }
    WrapPanel {
        width: 816
        itemWidth: 163; itemHeight: 156
        Item { Tile { name: "Harbour"; picture: root.photo; overPaper: root.overPaper } }
        Item { Tile { name: "New project"; icon: "add"; overPaper: root.overPaper } }
        Item { MaskedImage { width: 140; height: 140; imageSource: root.photo; mask: '<Polygon Points="3,0 9,0 12,4 9,8 3,8 0,4"/>' } }
        Item {
            ImageEx {
                width: 130; height: 130; rotation: -8; source: root.photo
                SmoothGradient { y: 65; width: 130; height: 43; theme: Style.theme }
            }
        }
        Item {
            Card {
                width: 140; height: 140; elevation: Style.resting
                AutoScaleTextBox { anchors.fill: parent; padding: Style.gapM; font: Style.title; text: "Ideas\nfor Monday" }
                InkToTextBox { x: 12; y: 104 }
            }
        }
    }
    Line {
        Notice { width: 400; text: "No projects yet."; overPaper: root.overPaper }
        Notice { width: 400; isError: true; text: "The library cannot be reached."; advice: "Check the network and try again."; overPaper: root.overPaper }
    }
}
