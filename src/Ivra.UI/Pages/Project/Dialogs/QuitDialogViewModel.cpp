#include "Ivra.UI/Pages/Project/Dialogs/QuitDialogViewModel.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI {

QuitDialogViewModel::QuitDialogViewModel(const QString& message, bool warnsOfHistory) {
  SetContent(message);
  if (warnsOfHistory) SetWarningMessage(Res::Get("ProjectPage.Dialogs.WarningRecycleBin"));
}

Task<QuitDialogResult> QuitDialogViewModel::ShowAsync() {
  constexpr auto view = "qrc:/Ivra/UI/Pages/Project/Dialogs/QuitDialog.qml";
  const DialogResult button = co_await Resolve<IDialogService>()->ShowAsync(view, SharedFrom(this));
  if (button == DialogResult::Primary) co_return QuitDialogResult::Save;
  co_return button == DialogResult::Secondary ? QuitDialogResult::ExitWithoutSaving : QuitDialogResult::Cancel;
}

}  // namespace Ivra::UI
