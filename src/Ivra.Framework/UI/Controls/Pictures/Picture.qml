import QtQuick
import Ivra.Framework.UI

// A picture that fills its place, with round corners.
ImageEx {
    stretch: ImageEx.UniformToFill
    radius: Style.radiusItem
}
