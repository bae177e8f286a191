import QtQuick
import Ivra.Common
import Ivra.Framework.UI
import Ivra.UI.Editor

Column {
    id: root
    required property ItemEditorPropertiesViewModel viewModel
    property bool overPaper: false
    readonly property DesiredSizeEditorViewModel desiredSize: viewModel.desiredSize
    readonly property color foreground: overPaper ? Style.ink : Style.text
    readonly property color soft: overPaper ? Style.inkSoft : Style.textSoft

    spacing: Style.gapL
    enabled: viewModel.isEditable

    Item {
        width: parent.width
        height: texts.height

        Icon { id: glyph; anchors.verticalCenter: parent.verticalCenter; name: root.viewModel.typeIcon; size: 32; color: root.soft }
        Column {
            id: texts
            anchors { left: glyph.right; leftMargin: Style.gapM; right: parent.right }
            Label { objectName: "itemName"; width: parent.width; text: root.viewModel.name; font: Style.heading; color: root.foreground }
            Label { width: parent.width; text: root.viewModel.extensionTypeName; font: Style.caption; color: root.soft }
        }
    }
    ViewHost {
        objectName: "extension"
        width: parent.width
        height: view ? view.implicitHeight : 0
        visible: height > 0
        initialProperties: ({ overPaper: root.overPaper })
        content: root.viewModel.extensionView
    }
    EditorSection {
        width: parent.width
        overPaper: root.overPaper
        title: Res.Get("Editor.Common.SizeSection")

        DropDown {
            objectName: "dimension"
            width: parent.width
            overPaper: root.overPaper
            accessibleName: root.desiredSize.header
            model: [Res.Get("Editor.DimensionWidth"), Res.Get("Editor.DimensionHeight")]
            currentIndex: root.desiredSize.currentIsWidth ? 0 : 1
            onChosen: index => root.desiredSize.ChooseWidth(index === 0)
        }
        Row {
            width: parent.width
            spacing: Style.gapS

            Item {
                width: parent.width - unit.width - parent.spacing
                height: value.height
                SettingText { id: value; objectName: "desiredSize"; setting: root.desiredSize; overPaper: root.overPaper; header: ""; placeholder: Res.Get("Editor.DesiredSize.Automatic"); accessibleName: root.desiredSize.header }
            }
            DropDown {
                id: unit
                objectName: "unit"
                width: 152
                overPaper: root.overPaper
                accessibleName: Res.Get("Editor.DimensionUnit")
                model: [Res.Get("Editor.DimensionUnit.Percent"), Res.Get("Editor.DimensionUnit.Pixel")]
                currentIndex: root.desiredSize.currentIsPercent ? 0 : 1
                onChosen: index => root.desiredSize.ChoosePercent(index === 0)
            }
        }
    }
}
