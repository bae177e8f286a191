import QtQuick
import Ivra.Framework.UI

// Names a group of controls in a side bar's panel.
Label {
    width: parent.width
    leftPadding: Style.gapXS
    topPadding: Style.gapXS
    font: Style.caption
    color: Style.textSoft
    wrapMode: Text.Wrap
}
