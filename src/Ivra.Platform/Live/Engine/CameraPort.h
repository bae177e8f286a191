#pragma once
#include <QString>

namespace Ivra::Platform {

/// Whether a camera of that name hangs on a port that the machine's maker has closed, as a laptop's does.
/// Qt tells no camera's place here, and gives no better name for it. False where udev does not know.
bool HasFixedPort(const QString& camera);

}  // namespace Ivra::Platform
