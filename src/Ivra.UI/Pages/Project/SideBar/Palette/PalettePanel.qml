pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

BarPage {
    id: root
    required property PalettePanelViewModel viewModel
    readonly property InkPalette ink: viewModel.inkPalette
    readonly property real third: (inner - 2 * Style.gapS) / 3

    // In a low window the colours must be seen all the same: the buttons tell enough.
    component Heading: BarHeading { visible: root.height > 360 }
    component Tool: BarChoice {
        id: tool
        required property bool isPen
        property alias icon: glyph.name
        width: (root.inner - Style.gapS) / 2
        selected: root.ink.isPen === isPen
        onClicked: root.ink.ChangeTool(isPen)
        Icon { id: glyph; anchors.centerIn: parent; size: 32; color: tool.foreground }
    }

    Toggle {
        width: root.inner
        font: Style.label
        text: Res.Get("ProjectPage.SideBar.PalettePanel.InkTouch")
        checked: root.ink.isFingerInking
        Accessible.description: Res.Get(checked ? "ProjectPage.SideBar.PalettePanel.InkTouch" : "ProjectPage.SideBar.PalettePanel.InkStylus")
        onToggled: isOn => root.ink.ChangeFingerInking(isOn)
    }
    Heading { text: Res.Get("ProjectPage.SideBar.PalettePanel.Tool") }
    Row {
        spacing: Style.gapS
        Tool { isPen: true; icon: "edit"; accessibleName: Res.Get("ProjectPage.SideBar.PalettePanel.Pen") }
        Tool { isPen: false; icon: Icons.eraser; accessibleName: Res.Get("Ink.Pen.Eraser") }
    }
    Heading { text: Res.Get("ProjectPage.SideBar.PalettePanel.Color") }
    Grid {
        columns: 3
        columnSpacing: Style.gapS

        Repeater {
            model: root.ink.colors

            BarChoice {
                id: swatch
                required property var modelData
                required property int index
                width: root.third
                enabled: root.ink.isPen
                selected: index === root.ink.selectedColor
                fill: "transparent"
                accessibleName: modelData.name
                onClicked: root.ink.ChangeColor(index)

                Rectangle { anchors.centerIn: parent; visible: swatch.selected; width: 52; height: 52; radius: 26; color: "transparent"; border { width: 2; color: Style.text } }
                Rectangle {
                    anchors.centerIn: parent
                    width: 40; height: 40; radius: 20
                    color: swatch.modelData.color
                    border.color: Style.mix(color, Style.text, 0.35)
                }
            }
        }
    }
    Heading { text: Res.Get("ProjectPage.SideBar.PalettePanel.Size") }
    Row {
        spacing: Style.gapS

        Repeater {
            model: root.ink.sizes

            BarChoice {
                id: size
                required property var modelData
                required property int index
                width: root.third
                enabled: root.ink.isPen
                selected: enabled && index === root.ink.selectedSize
                fill: Style.wash
                accessibleName: modelData.name
                onClicked: root.ink.ChangeSize(index)

                Rectangle { anchors.fill: parent; visible: size.selected; radius: size.radius; color: "transparent"; border { width: 2; color: Style.text } }
                Rectangle {
                    anchors.centerIn: parent
                    width: size.modelData.diameter + 2; height: width; radius: width / 2
                    color: root.ink.color
                    border.color: Style.mix(color, Style.text, 0.6)
                }
            }
        }
    }
}
