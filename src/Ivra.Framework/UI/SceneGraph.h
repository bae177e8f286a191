#pragma once
#include <QByteArray>

namespace Ivra::Framework::UI {

/// Before the first window draws. Qt's atlas of small pictures would be larger than the screen: 64 MB on a wall, for a
/// handful of icons and shadows.
inline void ConfigureSceneGraph() {
  for (const char* side : {"QSG_ATLAS_WIDTH", "QSG_ATLAS_HEIGHT"}) qputenv(side, "512");
}

}  // namespace Ivra::Framework::UI
