import QtQuick
import Ivra.Framework.UI

// Shows the component that `templates` holds under `name`, or nothing: templates: ({ NoteViewModel: noteView }).
Item {
    id: root
    property QtObject viewModel
    property var templates: null
    property string name: Converters.TypeNameOf(viewModel)
    readonly property Component template: templates && templates[name] instanceof Component ? templates[name] : null
    property Item item

    implicitWidth: item ? item.implicitWidth : 0
    implicitHeight: item ? item.implicitHeight : 0

    Repeater { // Qt 6.4's Loader refuses a bound component.
        model: 1
        delegate: root.template
        onItemAdded: (index, made) => { root.item = made; made.anchors.fill = root }
    }
}
