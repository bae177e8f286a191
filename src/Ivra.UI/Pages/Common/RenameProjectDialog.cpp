#include "Ivra.UI/Pages/Common/RenameProjectDialog.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"

namespace Ivra::UI {

Task<std::optional<QString>> AskNewProjectNameAsync(QString name) {
  const auto dialog = MakeShared<RenameProjectDialogViewModel>(name);
  const DialogResult result = co_await Resolve<IDialogService>()->ShowAsync(RenameProjectDialogViewModel::View, dialog);
  co_return result == DialogResult::Secondary ? std::optional(dialog->Name()) : std::nullopt;
}

RenameProjectDialogViewModel::RenameProjectDialogViewModel(const QString& name) {
  SetInitialName(name);
  SetName(name);
}

void RenameProjectDialogViewModel::Edit(const QString& text) {
  SetName(text.trimmed());
  SetCanRename(!Name().isEmpty() && Name() != InitialName());
}

void RenameProjectDialogViewModel::Rename() {
  if (CanRename()) Close(DialogResult::Secondary);
}

}  // namespace Ivra::UI
