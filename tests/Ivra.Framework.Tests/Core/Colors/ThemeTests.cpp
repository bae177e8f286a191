#include <gmock/gmock.h>

#include "Ivra.Framework/Core/Colors/ColorExtensions.h"
#include "Ivra.Framework/Core/Json/JsonConverters.h"
#include "Support/Printing.h"

namespace Ivra::Framework {
namespace {

TEST(Colors, ConvertBetweenRgbAndHsl) {
  const struct {
    QColor Rgb;
    HslColor Hsl;
  } cases[] = {
      {{255, 0, 0}, {0, 1, 0.5}},        {{0, 255, 0}, {120, 1, 0.5}}, {{255, 0, 255}, {300, 1, 0.5}},
      {{51, 102, 153}, {210, 0.5, 0.4}}, {{51, 51, 51}, {0, 0, 0.2}},  {{255, 255, 255}, {0, 0, 1}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(ToHsl(c.Rgb), c.Hsl) << c.Rgb.name();
    EXPECT_EQ(ToRgb(c.Hsl), c.Rgb);
  }
}

TEST(Theme, FromJsonKeepsOnlyHueAndSaturation) {
  const Theme theme = JsonThemeColorConverter::Read("#336699").value();
  EXPECT_EQ(theme.BaseColor, QColor(64, 128, 191));
  EXPECT_EQ(theme.DarkDarkColor, QColor(19, 38, 57));
  EXPECT_EQ(ToHsl(theme.LightColor).Luminance, 0.8);
  EXPECT_EQ(ToHsl(theme.LightAccentColor).Saturation, 1);
  EXPECT_EQ(Theme(QColor(51, 102, 153), /*keepLightness=*/true).BaseColor, QColor(51, 102, 153));
}

}  // namespace
}  // namespace Ivra::Framework
