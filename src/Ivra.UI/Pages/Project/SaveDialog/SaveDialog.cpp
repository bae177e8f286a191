#include "Ivra.UI/Pages/Project/SaveDialog/SaveDialog.h"

#include <QRegularExpression>

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.UI/Pages/Project/SaveDialog/SaveDialogViewModel.h"

namespace Ivra::UI::SaveDialog {
namespace {

/// Numbers the name where a project of the universe has it: nobody could tell the two apart.
Task<QString> freeNameAsync(std::shared_ptr<IUniverseInfo> universe, QString name) {
  static const QRegularExpression formerNumber(R"( \(\d\d?\)$)");
  QString free = name;
  name.remove(formerNumber);
  for (int number = 2; co_await universe->GetProjectFileAsync(free); ++number)
    free = name + " (" + QString::number(number) + ')';
  co_return free;
}

}  // namespace

Task<std::optional<ProjectSaveOptions>> ShowDialogAsync(bool warnRecycleBin, QString name) {
  const auto app = Resolve<AppService>();
  co_await app->Universes()->LookAtDisksAsync(app->RequireProject()->UniverseInfo());
  const auto dialog = MakeShared<SaveDialogViewModel>(app->RequireProject(), StoreOfSettings(), warnRecycleBin);
  if (name.isEmpty()) {
    const auto look = [universe = app->RequireProject()->UniverseInfo(), own = dialog->Name()] {
      return ResultOr(WithTimeout(freeNameAsync(universe, own), PatienceWith(*universe), {}), own);
    };
    name = *co_await Resolve<ITaskService>()->CheckWithLoadingAsync(look, {});
  }
  dialog->SetName(name);
  Safe::Forget("initSources", dialog->InitSourcesAsync());
  const Subscription closing = app->ProjectClosed.Subscribe([&] { dialog->Close(); });
  if (co_await Resolve<IDialogService>()->ShowAsync(SaveDialogViewModel::View, dialog) != DialogResult::Primary)
    co_return std::nullopt;
  co_return dialog->GetOptions();
}

Milliseconds PatienceWith(const IUniverseInfo& universe) {
  const auto folder = universe.StorageFolder();
  return folder && !folder->DiskPath() ? 12s : 500ms;
}

ProjectStore StoreOfSettings() { return Resolve<ISettings>()->Get(Settings::Workspace::StorePolicy); }

}  // namespace Ivra::UI::SaveDialog
