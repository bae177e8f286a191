import QtQuick
import Ivra.Framework.UI

// Lies over a question for a moment, and takes the second tap on what has opened it: nobody has read it yet.
PressArea {
    function restart() { moment.restart() }

    objectName: "opening"
    visible: moment.running

    Timer { id: moment; running: true; interval: 2 * Style.normal }
}
