#pragma once
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::UI {

inline QString GetIcon(UniverseOrigin origin) {
  switch (origin) {
    case UniverseOrigin::Samples:
      return "auto_stories";
    case UniverseOrigin::RemovableDevice:
      return "usb";
    case UniverseOrigin::CloudProvider:
      return "cloud";
    default:
      return "folder";
  }
}

}  // namespace Ivra::UI
