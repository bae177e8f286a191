#pragma once
#include <QByteArray>

namespace Ivra::Framework::UI {

/// Keeps Qt's atlas of small pictures small. It would be larger than the screen: 64 MB on a wall, for a handful of
/// icons and shadows. Call this before the first window draws.
inline void ConfigureSceneGraph() {
  for (const char* side : {"QSG_ATLAS_WIDTH", "QSG_ATLAS_HEIGHT"}) qputenv(side, "512");
}

}  // namespace Ivra::Framework::UI
