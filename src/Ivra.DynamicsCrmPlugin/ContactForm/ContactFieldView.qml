import QtQuick
import Ivra.DynamicsCrmPlugin
import Ivra.Framework.UI

LabelledTextField {
    id: root
    required property ContactField value
    required property CrmContactFormViewModel form

    overPaper: true
    color: form.textBoxHeaderForeground
    softColor: Style.alpha(color, 0.7)
    fill: form.textBoxBackground
    edge: Style.legible(form.textBoxBorderBrush, fill, 3)
    accent: edge
    text: value.text
    onEdited: typed => value.Type(typed)
    onEditingChanged: if (!editing) value.Leave()
}
