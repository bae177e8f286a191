#pragma once
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework {

namespace Internal {
JobStarter WritersFor(QList<FilePath> places);
}

/// `RunInBackground` for what changes something at these places, or copies between them, and so may wait for a drive
/// that has fallen silent. Whoever uses other drives waits for none of it. For each drive a few jobs run at a time, and
/// begin in their order. Other than for `ReadDisk`, the end of the program waits for all.
template <class Write>
auto WriteDisk(QList<FilePath> places, Write write) {
  return RunInBackground(std::move(write), Internal::WritersFor(std::move(places)));
}

/// Ends as `change` ends, which has the same token: once that stops, it has a moment to clear up, or to tell that it
/// was done already. Where its disk has fallen silent, this ends as cancelled, and the change later, by itself.
template <class T>
Task<T> EndSoonAsync(Task<T> change, std::stop_token token) {
  co_await FailureOf(WaitAsync(change, token));
  co_await FailureOf(WithTimeout(change, 2s, {}));
  if (!change.IsDone()) throw OperationCanceledException();
  co_return co_await std::move(change);
}

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::EndSoonAsync, Framework::WriteDisk;
}
