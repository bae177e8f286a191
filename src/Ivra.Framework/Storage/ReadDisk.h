#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework {

namespace Internal {
JobStarter ThreadsFor(FilePath place);
}

/// `RunInBackground` for what only looks at `place` or reads there, for as long as that takes: a share that has fallen
/// silent may answer after a weekend. So each drive but the program's own has a few threads for itself, and the end of
/// the program waits for none of them. An empty place, or one within the program, is read on the pool.
template <class Read>
auto ReadDisk(FilePath place, Read read) {
  return RunInBackground(std::move(read), Internal::ThreadsFor(std::move(place)));
}

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::ReadDisk;
}
