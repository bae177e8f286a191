import QtQuick
import Ivra.Framework.UI
import Ivra.UI

// An attached item lies close to its host.
Shadow {
    required property ItemInstanceViewModel viewModel

    objectName: viewModel.hasAttachedShadow ? "attachedBorder" : "shadowHost"
    visible: viewModel.hasRegularShadow || viewModel.hasAttachedShadow
    elevation: viewModel.hasAttachedShadow ? Style.resting : Style.raised
}
