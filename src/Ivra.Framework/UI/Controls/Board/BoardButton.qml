import QtQuick
import Ivra.Framework.UI

// A button inside a board item. It leaves pens to the ink, and clicks unless the board takes its finger away.
Pressable {
    acceptsPen: false
    holdsPress: true
}
