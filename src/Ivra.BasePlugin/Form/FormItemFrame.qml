pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// What all questions of a form have around them: a title with its explanation, a picture, "other" and "no value".
Item {
    id: root
    required property FormItemViewModelBase viewModel
    required property FormLook colors
    readonly property InputViewModelBase input: viewModel as InputViewModelBase
    property bool showTooltip: false

    implicitHeight: content.height + (viewModel.compact ? Style.gapS : Style.gapL)

    Column {
        id: content
        x: Style.gapL
        width: root.width - 2 * x
        spacing: root.viewModel.compact ? 2 : 10

        Item {
            width: parent.width
            height: Math.max(title.implicitHeight, explain.visible ? explain.height : 0)
            visible: root.viewModel.text !== "" || root.viewModel.tooltip !== ""
            Label {
                id: title
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width - (explain.visible ? explain.width : 0)
                text: root.viewModel.text
                font: Style.action
                color: root.colors.title
                wrapMode: Text.Wrap
            }
            BoardButton {
                id: explain
                anchors { right: parent.right; verticalCenter: parent.verticalCenter }
                visible: root.viewModel.tooltip !== ""
                acceptsPen: true
                overPaper: !root.colors.dark
                radius: height / 2
                accessibleName: Res.Get("Form.Explain")
                onClicked: root.showTooltip = !root.showTooltip
                Icon { anchors.centerIn: parent; name: root.showTooltip ? "close" : "help_outline"; color: root.colors.accent }
            }
        }
        Label {
            width: parent.width
            visible: root.showTooltip
            text: root.viewModel.tooltip
            font: Style.label
            color: root.colors.softText
            wrapMode: Text.Wrap
        }
        Repeater {
            model: root.viewModel.image.isEmpty ? 0 : 1
            Picture {
                width: content.width
                height: Math.min(220, width * implicitHeight / Math.max(1, implicitWidth))
                source: root.viewModel.image
            }
        }
        Loader {
            width: parent.width
            enabled: !root.input?.disabled // documents can be opened all the same
            Component.onCompleted: setSource("Items/" + Converters.TypeNameOf(root.viewModel).replace("ViewModel", "View.qml"),
                                             { viewModel: root.viewModel, colors: root.colors })
        }
        Repeater {
            model: root.input?.showOtherValue ? 1 : 0
            Column {
                width: content.width
                enabled: !root.input.disabled
                CheckBox {
                    objectName: "other"
                    width: parent.width
                    overPaper: !root.colors.dark
                    color: root.colors.text
                    accent: root.colors.accent
                    text: root.input.otherText
                    checked: root.input.otherValueSelected
                    onToggled: checked => root.input.SelectOther(checked)
                }
                LabelledTextField {
                    objectName: "customValue"
                    width: parent.width
                    visible: root.input.otherValueSelected
                    overPaper: !root.colors.dark
                    color: root.colors.text; softColor: root.colors.softText; fill: root.colors.field; edge: root.colors.edge; accent: root.colors.accent
                    accessibleName: root.input.otherText
                    text: root.input.customValue
                    onEdited: text => root.input.TypeOther(text)
                }
            }
        }
        Repeater {
            model: root.input?.showNoValue ? 1 : 0
            CheckBox {
                objectName: "noValue"
                width: content.width
                enabled: !root.input.disabled
                overPaper: !root.colors.dark
                color: root.colors.text
                accent: root.colors.accent
                text: root.input.noValueText
                checked: root.input.noValueSelected
                onToggled: checked => root.input.SelectNoValue(checked)
            }
        }
    }
}
