pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// Sections in two columns, or in one where the window is narrow.
Backdrop {
    id: root
    required property SettingsPageViewModel viewModel
    readonly property real band: height / 6
    readonly property int margin: Math.max(width >= 1080 ? Style.gapPage : Style.gapL, (width - 1776) / 2)

    focus: true
    Keys.onEscapePressed: viewModel.OnBackRequested() // after F5, a presenter's remote control sends nothing else

    Row {
        x: root.margin; y: (root.band - height) / 2
        spacing: Style.gapL

        RoundButton { anchors.verticalCenter: parent.verticalCenter; icon: "arrow_back"; accessibleName: Res.Get("StartPage.Back"); onClicked: root.viewModel.OnBackRequested() }
        Label { text: Res.Get("SettingsPage.Settings"); font: Style.display }
    }
    ScrollArea {
        anchors { fill: parent; topMargin: root.band }
        contentHeight: sections.height + Style.gapXL

        Grid {
            id: sections
            readonly property real columnWidth: (root.width - 2 * x + spacing) / columns - spacing

            x: root.margin
            columns: root.width >= 1200 ? 2 : 1
            spacing: Style.gapL

            Column {
                width: sections.columnWidth
                spacing: Style.gapL

                SettingsSection {
                    title: Res.Get("SettingsPage.UniversesSources")

                    Column {
                        width: parent.width
                        spacing: Style.gapS

                        Repeater {
                            model: root.viewModel.universesSources
                            SettingsSource { width: sections.columnWidth - 2 * Style.gapL; onClicked: root.viewModel.SelectSource(modelData) }
                        }
                    }
                    TextButton { icon: "add"; text: Res.Get("SettingsPage.AddLocalFolder"); command: root.viewModel.addDiscoverySourceCommand }
                }
                SettingsSection {
                    title: Res.Get("SettingsPage.KioskModeTitle")

                    Toggle {
                        objectName: "kioskSwitch"
                        x: -markInset
                        width: parent.width
                        text: Res.Get("SettingsPage.KioskMode")
                        checked: root.viewModel.isKiosk
                        onToggled: wanted => root.viewModel.SetIsKiosk(wanted)
                    }
                    Repeater {
                        model: root.viewModel.isKiosk ? 1 : 0

                        Flow {
                            objectName: "kioskOptions"
                            width: sections.columnWidth - 2 * Style.gapL
                            spacing: Style.gapM

                            Label { height: Style.control; verticalAlignment: Text.AlignVCenter; font: Style.action; text: Res.Get("SettingsPage.Kiosk.AutoResetBegin") }
                            TextField {
                                objectName: "autoResetInterval"
                                width: Style.row
                                accessibleName: Res.Get("SettingsPage.Kiosk.AutoResetEnd")
                                text: root.viewModel.autoResetInterval
                                Component.onCompleted: input.inputMethodHints = Qt.ImhDigitsOnly
                                onEdited: text = root.viewModel.EnterAutoResetInterval(text)
                                onEditingFinished: if (text === "") text = root.viewModel.EnterAutoResetInterval("0")
                            }
                            Label { height: Style.control; verticalAlignment: Text.AlignVCenter; font: Style.action; text: Res.Get("SettingsPage.Kiosk.AutoResetEnd") }
                            Label { width: parent.width; font: Style.action; color: Style.textSoft; wrapMode: Text.Wrap; text: Res.Get("SettingsPage.Kiosk.WayBack") }
                        }
                    }
                }
                SettingsSection {
                    title: Res.Get("SettingsPage.Cache")
                    explanation: Res.Get("SettingsPage.Cache.Explanation")

                    TextButton { icon: "cleaning_services"; text: Res.Get("SettingsPage.ClearCache"); command: root.viewModel.clearCacheCommand }
                }
                Repeater {
                    model: root.viewModel.pluginsSettings

                    SettingsSection {
                        id: plugin
                        required property PluginSettingsViewModel modelData

                        title: modelData.name

                        ViewHost { width: parent.width; height: view ? view.implicitHeight : 0; content: plugin.modelData.view }
                    }
                }
            }
            Column {
                width: sections.columnWidth
                spacing: Style.gapL

                SettingsSection {
                    title: Res.Get("SettingsPage.Diagnostic")

                    TextButton { icon: "description"; text: Res.Get("SettingsPage.ShareApplicationTraces"); command: root.viewModel.shareAppTracesCommand }
                }
                SettingsSection { title: root.viewModel.packageInfoTitle; explanation: root.viewModel.packageInfo }
                SettingsSection {
                    title: Res.Get("SettingsPage.DataPrivacy")

                    DataPrivacyTextBlock { isShared: root.viewModel.isSharedComputer; width: parent.width; font: Style.caption; color: Style.textSoft; lineHeight: 1.2 }
                }
            }
        }
    }
}
