import QtQuick
import Ivra.Framework.UI

// What is recorded of the program's use, on paper.
ScrollArea {
    id: root
    readonly property bool isEndVisible: height > 0 && contentY + height >= contentHeight - 1

    contentHeight: texts.height
    overPaper: true

    Column {
        id: texts
        width: root.width - Style.gapM
        spacing: Style.gapL

        Label { width: parent.width; text: Res.Get("Registering.Analytics.Title"); font: Style.title; color: Style.ink; wrapMode: Text.Wrap }
        Label { width: parent.width; text: Res.Get("Registering.Analytics.Content"); color: Style.ink; lineHeight: 1.25; wrapMode: Text.Wrap }
        Label { width: parent.width; text: Res.Get("Registering.Analytics.Details"); color: Style.inkSoft; lineHeight: 1.25; wrapMode: Text.Wrap }
    }
}
