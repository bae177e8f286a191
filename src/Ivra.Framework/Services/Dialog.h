#pragma once
#include "Ivra.Framework/Core/Async/TaskSource.h"

namespace Ivra::Framework {

/// The button that closed a dialog. `None` is a change of mind: Cancel, or the Escape key.
enum class DialogResult { None, Primary, Secondary };

/// What a view-model must also be to be shown as a dialog, once. Most derive from `DialogViewModelBase`.
class Dialog {
 public:
  virtual ~Dialog() = default;

  /// The first answer counts.
  void Close(DialogResult result = DialogResult::None) { _answer.SetResult(result); }
  Task<DialogResult> ClosedAsync() const { return _answer.GetTask(); }

  /// The user wants to leave without an answer. A dialog that must not be left now overrides this.
  virtual void Dismiss() { Close(); }

 private:
  TaskSource<DialogResult> _answer;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::DialogResult;
}
