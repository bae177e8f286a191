/*
 * Gives each job the database on a background thread and holds the turn until the job ends, so
 * that jobs never overlap.
 */
#pragma once
#include "Ivra.CloudPlugins.Core/Store/CloudContainerStore.h"
#include "Ivra.CloudPlugins.Core/Store/Internal/ContainerDatabase.h"

namespace Ivra::Cloud::Core {

template <class Work>
auto CloudContainerStore::run(Work work) -> Task<std::invoke_result_t<Work&, ContainerDatabase&>> {
  const auto self = SharedFrom(this);
  const Subscription turn = co_await _turn.LockAsync();
  // Tested after the wait, as the store may close meanwhile.
  if (_isClosed) throw InvalidOperationException("The local copy of this cloud has been closed.");
  co_return co_await RunInBackground(
      [database = _database, work = std::move(work)]() mutable { return work(*database); });
}

}  // namespace Ivra::Cloud::Core
