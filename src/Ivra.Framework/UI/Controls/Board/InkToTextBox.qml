import QtQuick
import Ivra.Framework.UI

// The sign for a place where handwriting becomes text.
Row {
    spacing: Style.gapS

    Icon { name: "gesture"; color: Style.inkSoft }
    Icon { name: "arrow_forward"; color: Style.inkSoft }
    Icon { name: "text_fields"; color: Style.accent }
}
