pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin

Item {
    id: root
    required property QuizzDocumentPageViewModel viewModel
    required property QuizzLook colors

    implicitHeight: 220

    Repeater {
        model: root.viewModel.document ? 1 : 0
        QuizzDocumentTile { x: (root.width - width) / 2; width: 360; height: 220; document: root.viewModel.document }
    }
}
