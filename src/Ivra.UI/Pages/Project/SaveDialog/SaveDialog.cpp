#include "Ivra.UI/Pages/Project/SaveDialog/SaveDialog.h"

#include <QRegularExpression>

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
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
  const auto universe = app->RequireProject()->UniverseInfo();
  const QString saving = Res::Get("ProjectPage.SaveRequest.Saving");  // With a progress, others may go on beside it.
  const auto lookAtDisks = [=](UIProgress) { return app->Universes()->LookAtDisksAsync(universe); };
  co_await Resolve<ITaskService>()->CheckWithLoadingAsync(lookAtDisks, saving);
  const auto dialog = MakeShared<SaveDialogViewModel>(app->RequireProject(), StoreOfSettings(), warnRecycleBin);
  if (name.isEmpty()) {
    const auto look = [universe, own = dialog->Name()](UIProgress) -> Task<QString> {
      const Milliseconds patience = co_await PatienceWithAsync(universe);
      co_return co_await ResultOr(WithTimeout(freeNameAsync(universe, own), patience, {}), own);
    };
    name = *co_await Resolve<ITaskService>()->CheckWithLoadingAsync(look, saving);
  }
  dialog->SetName(name);
  Safe::Forget("initSources", dialog->InitSourcesAsync());
  const Subscription closing = app->ProjectClosed.Subscribe([&] { dialog->Close(); });
  if (co_await Resolve<IDialogService>()->ShowAsync(SaveDialogViewModel::View, dialog) != DialogResult::Primary)
    co_return std::nullopt;
  co_return dialog->GetOptions();
}

Task<Milliseconds> PatienceWithAsync(std::shared_ptr<IUniverseInfo> universe) {
  const auto folder = universe->StorageFolder();
  const auto path = folder ? folder->DiskPath() : std::nullopt;
  if (!path) co_return folder ? 12s : 500ms;
  // The system remembers of a silent disk that the folder is there, but not what is in it.
  const auto answer = AskDisk(*path, [path] { return Disk::Names(*path); });
  co_return co_await FailureOf(WithTimeout(answer, 4s, {})) ? 500ms : 12s;  // It may be asleep.
}

ProjectStore StoreOfSettings() { return Resolve<ISettings>()->Get(Settings::Workspace::StorePolicy); }

}  // namespace Ivra::UI::SaveDialog
