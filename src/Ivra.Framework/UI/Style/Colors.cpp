#include "Ivra.Framework/UI/Style/Colors.h"

#include <cmath>

#include "Ivra.Framework/Core/Colors/ColorExtensions.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"

namespace Ivra::Framework::UI {
namespace {

std::optional<QColor> colorOf(const QVariant& value) {
  if (value.typeId() == QMetaType::QString) return ColorHelper::Parse(value.toString());
  const auto color = value.value<QColor>();
  return color.isValid() ? std::optional(color) : std::nullopt;
}

/// As the eye sees it, unlike the luminance of HSL.
double brightnessOf(const QColor& color) {
  const auto linear = [](double part) {
    return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

}  // namespace

QColor Colors::Parse(const QVariant& value, double opacity) {
  const QColor color = colorOf(value).value_or(Qt::black);
  return opacity >= 1 ? color : ToAlpha(color, color.alphaF() * opacity);
}

QColor Colors::WithAlpha(const QVariant& value, double alpha) { return ToAlpha(Parse(value), alpha); }

QColor Colors::WithLuminance(const QVariant& value, double luminance) {
  const auto color = colorOf(value);
  return color && !std::isnan(luminance) ? ToRgb(ToHsl(*color, std::nullopt, luminance)) : Qt::white;
}

QString Colors::ToHexa(const QColor& color, bool withAlpha) { return ColorHelper::ToHexa(color, withAlpha); }

QVariant Colors::ThemeOf(const QVariant& value) {
  const auto color = colorOf(value);
  return color ? QVariant::fromValue(Theme(*color, false)) : defaultTheme();
}

double Colors::Contrast(const QColor& a, const QColor& b) {
  const double ratio = (brightnessOf(a) + 0.05) / (brightnessOf(b) + 0.05);
  return std::max(ratio, 1 / ratio);
}

QColor Colors::Legible(const QColor& color, const QColor& against, double contrast) {
  const float step = brightnessOf(against) > 0.18 ? -0.01F : 0.01F;
  QColor shade = color;
  for (float lightness = color.lightnessF() + step; lightness >= 0 && lightness <= 1; lightness += step) {
    if (Contrast(shade, against) >= contrast) break;
    shade = QColor::fromHslF(std::max(0.0F, color.hslHueF()), color.hslSaturationF(), lightness).toRgb();
  }
  return shade;
}

}  // namespace Ivra::Framework::UI
