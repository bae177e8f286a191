#include "Ivra.UI/Pages/Start/Universes/UniverseInfoViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/UI/ViewModels/MenuEntry.h"
#include "Ivra.UI/Pages/ProjectLoading/EnterProject.h"
#include "Ivra.UI/Pages/Start/StartPageExtensions.h"
#include "Ivra.UI/Pages/Start/Universes/UniverseListViewModel.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"

namespace Ivra::UI {

UniverseTileViewModel::UniverseTileViewModel(std::weak_ptr<UniverseListViewModel> list, const QString& name,
                                             bool showTitle)
    : _list(std::move(list)) {
  SetName(name);
  SetShowTitle(showTitle);
}

void UniverseTileViewModel::showThumbnails(const Thumbnails& thumbnails) {
  SetPreviewOrIcon(Core::GetImageSource(thumbnails.Icon ? thumbnails.Icon : thumbnails.Preview));
}

// A universe.

UniverseInfoViewModel::UniverseInfoViewModel(std::weak_ptr<UniverseListViewModel> list,
                                             std::shared_ptr<IUniverseInfo> model, bool showTitle)
    : UniverseTileViewModel(std::move(list), model->FriendlyName(), showTitle), _model(std::move(model)) {}

void UniverseInfoViewModel::OnShown() {
  if (!std::exchange(_wasShown, true)) Safe::Forget(loadThumbnailsAsync());
}

Task<> UniverseInfoViewModel::loadThumbnailsAsync() {
  const auto self = SharedFrom(this);
  showThumbnails(co_await _model->GetThumbnailsAsync());
}

QVariantList UniverseInfoViewModel::MenuEntries() {
  QVariantList entries;
  if (Resolve<StartPageExtensions>()->EditUniverse)
    entries << MenuEntry(Res::Get("Start.Universe.Edit"), "edit", EditCommand());
  return entries << MenuEntry(Res::Get("Start.Universe.Delete"), "delete", DeleteCommand());
}

Framework::UI::CommandOptions<> UniverseInfoViewModel::loggedWithUniverse(bool changesIt) const {
  return {.CanExecute = [this, changesIt] { return !changesIt || CanChangeUniverses(*_model->Source()); },
          .Details = [this]() -> UIActionDetails {
            return {.Properties = {{"Universe", _model->Name(), _model->AnonymizedName()}}};
          }};
}

RelayCommand* UniverseInfoViewModel::MainCommand() {
  const auto enter = [this] {
    const auto list = _list.lock();
    if (!list) return;
    EnterProject(list->Visit(), [&](AppService& app) {
      if (list->HasSingleKioskUniverse() && _model->Groups().isEmpty()) return app.OpenDefaultProject(_model);
      app.OpenNewProject(_model);
    });
  };
  return GetCheckCommand("Start.NewProject", enter, loggedWithUniverse(false));
}

RelayCommand* UniverseInfoViewModel::EditCommand() {
  const auto edit = [this]() -> Task<> {
    co_await Resolve<IStartStages>()->EnsureShellFullyInitializedAsync();
    Resolve<AppService>()->SetLastUniverse(_model->UId());
    co_await Resolve<StartPageExtensions>()->EditUniverse(_model);
  };
  return GetCheckCommand("Start.EditUniverse", edit, loggedWithUniverse(true));
}

RelayCommand* UniverseInfoViewModel::DeleteCommand() {
  return GetCheckCommand("Start.DeleteUniverse", [this] { return deleteAsync(); }, loggedWithUniverse(true));
}

Task<> UniverseInfoViewModel::deleteAsync() {
  // Any folder of the user's can be a universe: the path shows which.
  const Question question{.Title = Name(),
                          .Text = Res::Get("Start.Universe.ConfirmDelete"),
                          .Hint = _model->StorageFolder()->Path().ToString(),
                          .Primary = Res::Get("Start.Universe.Delete"),
                          .IsDestructive = true};
  if (co_await Resolve<IDialogService>()->AskAsync(question) != DialogResult::Primary) co_return;
  if (!co_await Resolve<ITaskService>()->CheckWithLoadingAsync([this] { return _model->DeleteAsync(); }, {})) co_return;
  if (const auto list = _list.lock()) list->OnUniverseRemoved(*_model);
}

// A category.

UniverseGroupViewModel::UniverseGroupViewModel(std::weak_ptr<UniverseListViewModel> list, QStringList path,
                                               int universeCount, const Thumbnails& thumbnails, bool showTitle)
    : UniverseTileViewModel(std::move(list), path.last(), showTitle), _path(std::move(path)) {
  SetUniverseCount(universeCount);
  showThumbnails(thumbnails);
}

RelayCommand* UniverseGroupViewModel::MainCommand() {
  return GetCheckCommand("StartPage.ShowCategory", [this] {
    if (const auto list = _list.lock()) list->ShowCategory(_path);
  });
}

}  // namespace Ivra::UI
