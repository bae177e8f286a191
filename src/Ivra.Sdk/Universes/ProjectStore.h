#pragma once
#include "Ivra.Framework/Core/Json/EnumNames.h"

namespace Ivra::Sdk {

/// Where a project is kept: in its universe's folder, or among the application's data. Settings combine the numbers.
enum class ProjectStore { Disabled = 0, Universe = 1, Local = 2, Usb = 4, Cloud = 8 };

constexpr auto NamesOf(ProjectStore) {
  using enum ProjectStore;
  return EnumNames<ProjectStore>(
      {{Disabled, "Disabled"}, {Universe, "Universe"}, {Local, "Local"}, {Usb, "Usb"}, {Cloud, "Cloud"}});
}

}  // namespace Ivra::Sdk
