import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// A panel of the toolbox: its rows one below the other, each `inner` wide.
AScrollablePage {
    id: root
    default property alias rows: column.data
    readonly property real inner: width - 24

    contentHeight: column.height

    Column { id: column; x: 12; width: root.inner; topPadding: Style.gapS; bottomPadding: Style.gapS; spacing: Style.gapS }
}
