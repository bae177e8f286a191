#pragma once
#include <QString>

// Which of a scene's pictures suits this program. Tours write "webvr.isenabled", "no-mobile" or "desktop|tablet".
namespace Ivra::HelixPlugin3D {

/// Throws for a part without a ".".
bool MatchesCondition(QString condition);

/// One accepted name will do, however the names are joined.
bool IsDeviceAccepted(QString devices);

}  // namespace Ivra::HelixPlugin3D
