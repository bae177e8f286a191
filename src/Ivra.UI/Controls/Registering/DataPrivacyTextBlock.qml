import QtQuick
import Ivra.Framework.UI

// What becomes of personal data.
InlineLabel {
    function heading(key: string): var { return { text: "\n\n" + Res.Get(key), bold: true } }
    function line(key: string): string { return "\n" + Res.Get(key) }

    property bool isShared // the computer, by several people

    inlines: isShared ? [Res.Get("DataPrivacy.Shared"), "\n\n" + Res.Get("DataPrivacy.SharedLog")] : [
        Res.Get("DataPrivacy.Intro"),
        heading("DataPrivacy.ProcessedData.Title"),
        line("DataPrivacy.ProcessedData.Line1"),
        line("DataPrivacy.ProcessedData.Line2"),
        line("DataPrivacy.ProcessedData.Line3"),
        line("DataPrivacy.ProcessedData.Line4"),
        heading("DataPrivacy.DataRecipient.Title"),
        line("DataPrivacy.DataRecipient.Content"),
        heading("DataPrivacy.DataRetention.Title"),
        line("DataPrivacy.DataRetention.Content"),
        heading("DataPrivacy.Rights.Title"),
        line("DataPrivacy.Rights.Content"),
    ]
}
