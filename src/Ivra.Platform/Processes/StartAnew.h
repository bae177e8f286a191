#pragma once
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Platform {

/// Lets `program` go on in this process, with the arguments and the environment that this one was started with, and
/// with none of its open files. Whoever watches over the process notices nothing. Returns only where that can't be
/// started.
void StartAnew(const FilePath& program);

}  // namespace Ivra::Platform
