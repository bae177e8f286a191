#pragma once
#include <cstddef>

namespace Ivra::Framework {

/// For a test that runs several programs in one process: from now on, `Ioc::Instance` is that one's. 0 is the process's
/// own.
void UseServicesOf(size_t program);

}  // namespace Ivra::Framework
