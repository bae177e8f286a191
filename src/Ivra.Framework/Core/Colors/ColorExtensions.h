#pragma once
#include <QColor>
#include <optional>

// Our own HSL arithmetic, not QColor's: its rounding decides the exact shades of every theme.
namespace Ivra::Framework {

struct HslColor {
  double Hue = 0;         // Degrees, 0 to 360.
  double Saturation = 0;  // 0 to 1.
  double Luminance = 0;   // 0 to 1.
  bool operator==(const HslColor&) const = default;
};

/// Rounded to two decimals. A saturation or luminance that is given replaces the colour's own.
HslColor ToHsl(const QColor& color, std::optional<double> saturation = {}, std::optional<double> luminance = {});

/// Opaque. Parts beyond their range are clamped.
QColor ToRgb(const HslColor& color);

/// The colour with another alpha, from 0 to 1.
QColor ToAlpha(QColor color, double alpha);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::HslColor, Framework::ToAlpha, Framework::ToHsl, Framework::ToRgb;
}
