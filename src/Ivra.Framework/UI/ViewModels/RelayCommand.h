#pragma once
#include <QtQml/qqmlregistration.h>
#include <QVariant>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/ObservableObject.h"

namespace Ivra::Framework::UI {

/// What a button is bound to: `enabled: command.enabled; onClicked: command.Execute()`.
/// While its task runs, a second start does nothing. Only a task that takes its time disables the buttons: a disabled
/// button lets go of the finger that is on it, and that may be somebody else's.
/// View-models make theirs with `ViewModelBase::GetCheckCommand`.
class RelayCommand : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("View-models make commands.")
  /// Whether the command can run without a parameter.
  IVRA_COMPUTED_PROPERTY(bool, Enabled, enabled)
  IVRA_READONLY_PROPERTY(bool, ExecutionInProgress, executionInProgress, false)

 public:
  using Action = std::function<Task<>(QVariant parameter)>;
  using Predicate = std::function<bool(const QVariant& parameter)>;

  explicit RelayCommand(Action execute, Predicate canExecute = {}, QObject* parent = nullptr);
  explicit RelayCommand(std::function<void()> execute);

  Q_INVOKABLE bool CanExecute(const QVariant& parameter = {}) const;
  /// Runs the command. A failure is logged. `CanExecute` is not asked: the caller does that.
  Q_INVOKABLE void Execute(const QVariant& parameter = {});
  Task<> ExecuteAsync(QVariant parameter = {});

  void RaiseCanExecuteChanged() { RaisePropertyChanged(&RelayCommand::enabledChanged); }

 private:
  void setInProgress(bool isInProgress);

  Action _execute;
  Predicate _canExecute;
  bool _isRunning = false;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::RelayCommand;
}
