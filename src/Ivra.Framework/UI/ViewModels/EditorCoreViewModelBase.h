#pragma once
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::Framework::UI {

/// The base of view-models that edit a model, and must tell their own changes to it from those of others.
class EditorCoreViewModelBase : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ANONYMOUS
  IVRA_READONLY_PROPERTY(bool, IsEditable, isEditable, true)

 public:
  bool OperationInProgress() const { return _operations > 0; }

  /// Runs `operation`, during which `OperationInProgress` is true. The task ends as the operation does.
  Task<> ModelOperationAsync(std::function<Task<>()> operation);

 protected:
  virtual void OnOperationInProgressChanged() {}

 private:
  int _operations = 0;
};

}  // namespace Ivra::Framework::UI
