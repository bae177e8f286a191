#pragma once
#include <QImage>

// Small pictures that the view stretches over the item.
namespace Ivra::BasePlugin {

/// How far a shape's shadow reaches beyond the item on each side, as a share of the item.
constexpr double ShapeShadowMargin = 0.125;

/// The blurred outline of a mask, in black. `blur` is in pixels of a note of the usual size.
QImage PaintShapeShadow(const QString& mask, int blur);

/// A tint that fades out over the top quarter.
QImage PaintStickShade(QColor color);

}  // namespace Ivra::BasePlugin
