import QtQuick
import Ivra.Framework.UI

// A button inside a board item. It leaves pens to the ink, and clicks where a tap on the board would end.
Pressable {
    acceptsPen: false
    holdsPress: true
}
