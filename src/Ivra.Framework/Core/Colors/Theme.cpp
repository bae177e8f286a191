/*
 * Derives a theme's shades from one colour: `ToHsl` takes it apart, and `ToRgb` rebuilds it at
 * several lightnesses.
 */
#include "Ivra.Framework/Core/Colors/Theme.h"

#include "Ivra.Framework/Core/Colors/ColorExtensions.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"

namespace Ivra::Framework {

const Theme& Theme::Default() {
  // Has to name a colour: the constructor without arguments calls `Default` itself.
  static const Theme theme(DefaultColor, /*keepLightness=*/false);
  return theme;
}

Theme::Theme(const QColor& color, bool keepLightness) {
  const auto [hue, saturation, ownLightness] = ToHsl(color);
  const double lightness = keepLightness ? ownLightness : 0.5;
  BaseColor = ToRgb({hue, saturation, lightness});
  DarkColor = ToRgb({hue, saturation, lightness * 0.6});
  MediumDarkColor = ToRgb({hue, saturation, lightness * 0.4});
  DarkDarkColor = ToRgb({hue, saturation, lightness * 0.3});
  // Goes 60 percent of the way to white: 0.5 becomes 0.8, and 1 stays 1.
  LightColor = ToRgb({hue, saturation, lightness * 0.4 + 0.6});
  LightAccentColor = ToRgb({hue, 1, lightness * 0.4 + 0.48});
}

Theme::Theme(const QString& colorText)
    : Theme(ColorHelper::ParseHexa(colorText).value_or(DefaultColor), /*keepLightness=*/false) {}

}  // namespace Ivra::Framework
