#pragma once
#include <QStringView>

namespace Ivra::Sdk {

/// Tells an administrator in the log what a service lacks. Its user only reads that it isn't set up.
void LogMissingSetting(QStringView key);

}  // namespace Ivra::Sdk
