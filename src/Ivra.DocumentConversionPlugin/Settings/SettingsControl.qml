import QtQuick
import Ivra.Framework.UI
import Ivra.DocumentConversionPlugin

Column {
    id: root
    required property SettingsControlViewModel viewModel

    spacing: Style.gapS

    Label { text: Res.Get("settings.Pdf.RenderingEngineTitle"); font: Style.label }
    Toggle {
        x: -markInset
        enabled: false // only a settings file changes it
        checked: root.viewModel.isUsingPdfium
        text: Res.Get(checked ? "settings.Pdf.PdfiumRenderingEngineTitle" : "settings.Pdf.NativeRenderingEngineTitle")
    }
    Label { width: parent.width; text: Res.Get("settings.Pdf.SetByAdministrator"); font: Style.caption; color: Style.textSoft; wrapMode: Text.Wrap }
}
