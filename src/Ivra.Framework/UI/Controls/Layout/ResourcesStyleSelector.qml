import QtQuick
import Ivra.Framework.UI

// Picks the values that `styles` holds under the class name of a view-model: styles: ({ NoteViewModel: { span: 2 } }).
QtObject {
    property QtObject viewModel
    property var styles: null
    readonly property var style: (styles && styles[Converters.TypeNameOf(viewModel)]) || ({})
}
