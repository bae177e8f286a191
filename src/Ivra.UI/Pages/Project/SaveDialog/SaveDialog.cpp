#include "Ivra.UI/Pages/Project/SaveDialog/SaveDialog.h"

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.UI/Pages/Project/SaveDialog/SaveDialogViewModel.h"

namespace Ivra::UI::SaveDialog {

Task<std::optional<ProjectSaveOptions>> ShowDialogAsync(bool warnRecycleBin, QString name) {
  const auto app = Resolve<AppService>();
  co_await app->Universes()->LookAtDisksAsync(app->RequireProject()->UniverseInfo());
  const auto dialog = MakeShared<SaveDialogViewModel>(app->RequireProject(), StoreOfSettings(), warnRecycleBin);
  if (!name.isEmpty()) dialog->SetName(name);
  Safe::Forget("initSources", dialog->InitSourcesAsync());
  const Subscription closing = app->ProjectClosed.Subscribe([&] { dialog->Close(); });
  if (co_await Resolve<IDialogService>()->ShowAsync(SaveDialogViewModel::View, dialog) != DialogResult::Primary)
    co_return std::nullopt;
  co_return dialog->GetOptions();
}

ProjectStore StoreOfSettings() { return Resolve<ISettings>()->Get(Settings::Workspace::StorePolicy); }

}  // namespace Ivra::UI::SaveDialog
