/*
 * Runs one action at a time and tells the buttons when that matters. `Execute` starts
 * `ExecuteAsync` without waiting; `ExecuteAsync` lets one run through by `_isRunning`, and reports
 * progress only for a task that is still going once the action has returned it.
 */
#include "Ivra.Framework/UI/ViewModels/RelayCommand.h"

#include <QPointer>

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::Framework::UI {

RelayCommand::RelayCommand(Action execute, Predicate canExecute, QObject* parent)
    : ObservableObject(parent), _execute(std::move(execute)), _canExecute(std::move(canExecute)) {}

RelayCommand::RelayCommand(std::function<void()> execute)
    : RelayCommand([execute = std::move(execute)](const QVariant&) { return InvokeAsync(execute); }, {}) {}

bool RelayCommand::Enabled() const { return CanExecute(); }

bool RelayCommand::CanExecute(const QVariant& parameter) const {
  bool can = false;
  // If the predicate throws, `can` stays false.
  Safe::Run([&] { can = !ExecutionInProgress() && (!_canExecute || _canExecute(parameter)); });
  return can;
}

void RelayCommand::Execute(const QVariant& parameter) { Safe::Forget(ExecuteAsync(parameter)); }

Task<> RelayCommand::ExecuteAsync(QVariant parameter) {
  // Set before the action starts, so that a start from inside the action ends here too, without a
  // failure.
  if (std::exchange(_isRunning, true)) co_return;
  const QPointer<RelayCommand> self = this;  // The action may let go of the command's owner.
  const Task<> run = InvokeAsync(_execute, std::move(parameter));
  if (self && !run.IsDone()) setInProgress(true);
  const std::exception_ptr failure = co_await FailureOf(run);
  if (self) {
    // Cleared before the signals, so that a listener may start the command again at once.
    _isRunning = false;
    setInProgress(false);
  }
  if (failure) std::rethrow_exception(failure);
}

void RelayCommand::setInProgress(bool isInProgress) {
  SetExecutionInProgress(isInProgress);
  RaiseCanExecuteChanged();
}

}  // namespace Ivra::Framework::UI
