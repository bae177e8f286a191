import QtQuick
import Ivra.Framework.UI

// Lies on an item while its handwriting is being read.
Card {
    objectName: "analyzerFeedback"
    anchors.centerIn: parent
    elevation: Style.resting
    width: content.width + 2 * Style.gapM
    height: content.height + 2 * Style.gapM

    Column {
        id: content
        anchors.centerIn: parent
        spacing: Style.gapS

        Label { id: label; text: Res.Get("Ink.Analyzing"); color: Style.ink }
        Progress { width: label.width; overPaper: true }
    }
}
