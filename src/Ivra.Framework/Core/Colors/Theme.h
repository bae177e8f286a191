#pragma once
#include <QColor>
#include <QObject>

namespace Ivra::Framework {

/// The six colours in which an item, a universe or a project is drawn: a base colour and its shades.
struct Theme {
  Q_GADGET
  Q_PROPERTY(QColor baseColor MEMBER BaseColor CONSTANT)
  Q_PROPERTY(QColor darkColor MEMBER DarkColor CONSTANT)
  Q_PROPERTY(QColor mediumDarkColor MEMBER MediumDarkColor CONSTANT)
  Q_PROPERTY(QColor darkDarkColor MEMBER DarkDarkColor CONSTANT)
  Q_PROPERTY(QColor lightColor MEMBER LightColor CONSTANT)
  Q_PROPERTY(QColor lightAccentColor MEMBER LightAccentColor CONSTANT)

 public:
  static constexpr QColor DefaultColor{0x69, 0x30, 0x5A};
  static const Theme& Default();

  Theme() : Theme(Default()) {}

  /// Without `keepLightness` only the colour's hue and saturation count, and the base is of medium lightness.
  Theme(const QColor& color, bool keepLightness);

  /// From a hexadecimal colour, without its lightness. Any other text gives the default theme.
  explicit Theme(const QString& colorText);

  bool operator==(const Theme&) const = default;

  QColor BaseColor;
  QColor DarkColor;
  QColor MediumDarkColor;
  QColor DarkDarkColor;
  QColor LightColor;
  QColor LightAccentColor;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::Theme;
}
