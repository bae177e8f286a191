import QtQuick
import Ivra.Framework.UI
import Ivra.UI

Item {
    id: root
    required property ShareOptionsViewModel viewModel

    component Option: Pressable {
        id: option
        property alias icon: glyph.name
        required property string details

        height: 260
        overPaper: true
        fill: Style.paperWash

        Column {
            anchors.centerIn: parent
            width: parent.width - 2 * Style.gapL
            spacing: Style.gapM
            Icon { id: glyph; anchors.horizontalCenter: parent.horizontalCenter; size: 72; color: Style.accent }
            Label { width: parent.width; text: option.accessibleName; color: Style.ink; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap }
            Label { width: parent.width; text: option.details; font: Style.caption; color: Style.inkSoft; horizontalAlignment: Text.AlignHCenter; wrapMode: Text.Wrap }
        }
    }

    Row {
        anchors.centerIn: parent
        spacing: Style.gapL

        Option {
            width: (root.width - Style.gapL) / 2
            icon: "picture_as_pdf"
            accessibleName: Res.Get("ProjectPage.ShareFlyout.MergeLabel")
            details: Res.Get("ProjectPage.ShareFlyout.MergeDetails")
            onClicked: root.viewModel.SelectConcatenate()
        }
        Option {
            width: (root.width - Style.gapL) / 2
            icon: "file_copy"
            accessibleName: Res.Get("ProjectPage.ShareFlyout.SeparateLabel")
            details: Res.Get("ProjectPage.ShareFlyout.SeparateDetails")
            onClicked: root.viewModel.SelectSeparate()
        }
    }
}
