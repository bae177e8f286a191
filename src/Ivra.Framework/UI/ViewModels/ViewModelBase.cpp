/*
 * Builds the commands that `GetCheckCommand` hands out. A command's action goes through
 * `runAsync`, which logs it by name and then gives the work to the task service. The command stays
 * busy for that time only if the work is itself a task.
 */
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

#include <cstring>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/ITaskService.h"

namespace Ivra::Framework::UI {

Logger ViewModelBase::ClassLogger() const {
  const char* name = metaObject()->className();
  // Drops the namespaces: "A::B::StartModel" gives "StartModel".
  const char* colon = std::strrchr(name, ':');
  return Logger(colon ? colon + 1 : name);
}

RelayCommand* ViewModelBase::makeCommand(UserAction action) {
  const auto execute = [this, action](QVariant parameter) {
    Task<> run = runAsync(action, std::move(parameter));
    if (action.IsAwaited) return run;
    Safe::Forget("Execute", run);  // What may be left of it is the dialog about its failure.
    return CompletedTask();
  };
  auto* command = new RelayCommand(execute, action.CanExecute, this);
  if (action.CanExecute)
    _commandRefreshes += PropertyChanged.Subscribe([command](std::string_view) { command->RaiseCanExecuteChanged(); });
  return command;
}

Task<> ViewModelBase::runAsync(UserAction action, QVariant parameter) {
  // Held to the end of the coroutine, as the work may use a view-model that its owner has let go.
  // Null, without an exception, if no shared pointer owns it.
  const auto self = weak_from_this().lock();
  if (!action.Name.isEmpty()) {
    UIActionDetails details;
    try {
      if (action.Details) details = action.Details(parameter);
    } catch (...) {  // The action matters more than its description.
    }
    ClassLogger().UIAction(action.Name, details);
  }
  co_await Resolve<ITaskService>()->CheckAsync([&] { return action.Work(parameter); });
}

}  // namespace Ivra::Framework::UI
