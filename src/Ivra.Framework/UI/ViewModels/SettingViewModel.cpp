/*
 * Looks up a setting's texts and carries its writes to the model. `StartWrite` runs `writeAsync`
 * under a check that shows failures; `writeAsync` makes the write a model operation.
 */
#include "Ivra.Framework/UI/ViewModels/SettingViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Framework::UI {

QString SettingViewModel::textOf(const char* suffix) const { return Res::Get(_resNamespace + suffix, {}); }

void SettingViewModel::StartWrite(std::function<Task<>()> write) {
  Safe::Check([self = SharedFrom(this), write] { return self->writeAsync(write); }, "setValueAsync")
      .OnException([](const SafeCheckExceptionArgs& failure) { return failure.ShowMessageAsync(); })
      .RunAndForget();
}

Task<> SettingViewModel::writeAsync(std::function<Task<>()> write) {
  const auto self = SharedFrom(this);
  const std::exception_ptr failure = co_await FailureOf(ModelOperationAsync(std::move(write)));
  // Done after a failure too, so that a view showing the refused input returns to the model's
  // value.
  Refresh();
  if (failure) std::rethrow_exception(failure);
}

}  // namespace Ivra::Framework::UI
