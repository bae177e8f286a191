#pragma once
#include <typeindex>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.Framework/UI/ViewModels/RelayCommand.h"

/// Declares `RelayCommand* Name()`, which the class defines by one call of `GetCheckCommand`.
#define IVRA_COMMAND(Name, qmlName)                                         \
  Q_PROPERTY(Ivra::Framework::UI::RelayCommand* qmlName READ Name CONSTANT) \
 public:                                                                    \
  Ivra::Framework::UI::RelayCommand* Name();                                \
                                                                            \
 private:

namespace Ivra::Framework::UI {

template <class... Parameter>
struct CommandOptions {
  /// Whether the command can run now. Views ask again when any property of the view-model changes, and at the command's
  /// `RaiseCanExecuteChanged`.
  std::function<bool(Parameter...)> CanExecute;
  /// What the log gets besides the action's name. Asked for just before each run.
  std::function<UIActionDetails(Parameter...)> Details;
};

/// The base of the view-models that have commands. They are made by `MakeShared`.
class ViewModelBase : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ANONYMOUS

 public:
  /// Ends what the view-model does. Called when it is no longer used, though somebody may still hold it. Lists call it
  /// when they remove a view-model.
  virtual void Cleanup() {}

 protected:
  using ObservableObject::ObservableObject;

  /// A logger named after the view-model's class.
  Logger ClassLogger() const;

  /// A command that logs a user action (none for an empty name) and runs `action` through the task service, keeping
  /// the view-model alive meanwhile. The same lambda and name always give the same command.
  ///
  ///     return GetCheckCommand("Dice.Roll", [this] { return rollAsync(); }, {.CanExecute = [this] { … }});
  ///     return GetCheckCommand<int>("Dice.Pick", [this](int face) { pick(face); });
  template <class... Parameter, class Action>
  RelayCommand* GetCheckCommand(const QString& actionName, Action action,
                                std::type_identity_t<CommandOptions<Parameter...>> options = {}) {
    RelayCommand*& command = _commands[{typeid(Action), actionName}];
    if (command) return command;

    UserAction run{.Name = actionName, .IsAwaited = IsTask<std::invoke_result_t<Action&, Parameter...>>};
    run.Work = [action]([[maybe_unused]] QVariant v) -> Task<> {
      co_await InvokeAsync(action, v.value<Parameter>()...);
    };
    if (options.CanExecute) run.CanExecute = unpacking<Parameter...>(options.CanExecute);
    if (options.Details) run.Details = unpacking<Parameter...>(options.Details);
    return command = makeCommand(std::move(run));
  }

 private:
  struct UserAction {
    QString Name;
    bool IsAwaited;
    RelayCommand::Action Work;
    RelayCommand::Predicate CanExecute;
    std::function<UIActionDetails(const QVariant&)> Details;
  };

  template <class... Parameter>
  static auto unpacking(auto function) {
    return [function]([[maybe_unused]] const QVariant& v) { return function(v.value<Parameter>()...); };
  }

  RelayCommand* makeCommand(UserAction action);
  Task<> runAsync(UserAction action, QVariant parameter);

  std::map<std::pair<std::type_index, QString>, RelayCommand*> _commands;  // Its children.
  Subscriptions _commandRefreshes;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::ViewModelBase;
}
