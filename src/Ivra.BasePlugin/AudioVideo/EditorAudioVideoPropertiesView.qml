import QtQuick
import Ivra.BasePlugin
import Ivra.Common

EditorSection {
    id: root
    required property EditorAudioVideoPropertiesViewModel viewModel

    title: viewModel.sectionTitle

    SettingChoice { setting: root.viewModel.controls; overPaper: root.overPaper }
    SettingSwitch { setting: root.viewModel.mute; overPaper: root.overPaper }
    SettingSwitch { setting: root.viewModel.loop; overPaper: root.overPaper }
}
