#pragma once
#include <QStringList>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Storage/Disk/ProcessLock.h"

namespace Ivra::DocumentConversionPlugin {

/// Runs a program for one piece of work, and ends when it does: whether the work was done shows in what it has left.
/// After `limit` it is ended, and this fails with a `TimeoutException` of the message `tooLong`. With this program it
/// ends too, however that dies; and with it all that it has started. All these processes hold the `lock`.
Task<> RunOwnProgramAsync(QString program, QStringList arguments, Milliseconds limit, QString tooLong,
                          std::optional<Framework::Disk::ProcessLock> lock = {});

}  // namespace Ivra::DocumentConversionPlugin
