import QtQuick
import Ivra.Framework.UI

// Shows the component that `templates` holds under `name`, or nothing: templates: ({ NoteViewModel: noteView }).
Loader {
    property QtObject viewModel
    property var templates: null
    property string name: Converters.TypeNameOf(viewModel)

    sourceComponent: templates && templates[name] instanceof Component ? templates[name] : null
}
