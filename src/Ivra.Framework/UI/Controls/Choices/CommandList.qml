import QtQuick
import QtQuick.Templates as T
import Ivra.Framework.UI

// What a CommandMenu opens. Only that names it, by its address: pop-ups are no part of the start.
DropDownMenu {
    required property CommandMenu owner

    model: owner.entries
    closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutside
    onChosen: index => owner.choose(index)
}
