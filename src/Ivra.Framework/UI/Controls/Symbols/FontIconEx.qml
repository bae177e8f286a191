import QtQuick
import Ivra.Framework.UI

// An icon given by the number of its code point. Without a symbol it keeps what it showed.
Icon {
    property var symbol: null

    onSymbolChanged: if (symbol) name = String.fromCharCode(symbol)
}
