#pragma once
#include "Ivra.Framework/Core/Colors/Theme.h"

namespace Ivra::Framework {

/// A theme as other programs are told of it.
struct ThemeRecord : Theme {
  static void Fields(auto& field, auto& self) {
    field("baseColor", self.BaseColor);
    field("darkColor", self.DarkColor);
    field("darkDarkColor", self.DarkDarkColor);
    field("lightColor", self.LightColor);
    field("mediumDarkColor", self.MediumDarkColor);
    field("lightAccentColor", self.LightAccentColor);
  }
};

}  // namespace Ivra::Framework
