import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// A figure that people look for first.
Column {
    id: root
    required property FormLook colors
    property string label
    property string text

    Label { width: root.width; text: root.label; font: Style.label; color: root.colors.softText }
    Label { width: root.width; text: root.text; font: Style.title; fontSizeMode: Text.HorizontalFit; minimumPixelSize: 14; color: root.colors.title }
}
