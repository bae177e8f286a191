#pragma once
#include "Ivra.Framework/Services/Dialog.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::Framework::UI {

/// The view-model of a dialog, for `IDialogService::ShowAsync`. It ends the dialog with `Close(result)`; the view's
/// buttons may call these.
class DialogViewModelBase : public Ivra::Framework::UI::ViewModelBase, public Ivra::Framework::Dialog {
  Q_OBJECT
  QML_ANONYMOUS

 public:
  Q_INVOKABLE void ChoosePrimary() { Close(DialogResult::Primary); }
  Q_INVOKABLE void ChooseSecondary() { Close(DialogResult::Secondary); }
  Q_INVOKABLE void Dismiss() override { Close(); }
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::DialogViewModelBase;
}
