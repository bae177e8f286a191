/*
 * Counts overlapping model operations, so that the change hook is called only when the first one
 * begins and the last one ends.
 */
#include "Ivra.Framework/UI/ViewModels/EditorCoreViewModelBase.h"

namespace Ivra::Framework::UI {

Task<> EditorCoreViewModelBase::ModelOperationAsync(std::function<Task<>()> operation) {
  const auto self = SharedFrom(this);
  if (++_operations == 1) OnOperationInProgressChanged();
  // Held back until the count is down again, so that a failed operation does not leave it raised.
  const std::exception_ptr failure = co_await FailureOf(InvokeAsync(std::move(operation)));
  if (--_operations == 0) OnOperationInProgressChanged();
  if (failure) std::rethrow_exception(failure);
}

}  // namespace Ivra::Framework::UI
