/*
 * Runs one side bar as a small state machine: the bar is closed, open, faded, pinned or paused,
 * and the project's actions and the toolbox page hang on it. Every change of state goes through
 * setState, which keeps the timer and the bound properties in step. The end of the timer comes
 * back through onLeftAlone, so that a bar nobody touches fades and then closes. Saving, renaming
 * and leaving are handed to the shared ProjectExit, whose Saved event refreshes what the bar shows
 * of the project.
 */
#include "Ivra.UI/Pages/Project/SideBar/SideBarViewModel.h"

#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.UI/Pages/Common/RenameProjectDialog.h"
#include "Ivra.UI/Pages/Project/Internal/ProjectExit.h"
#include "Ivra.UI/Pages/Project/Share/ShareDialog.h"
#include "Ivra.UI/Pages/Project/SideBar/Activities/ActivitiesDashboardViewModel.h"
#include "Ivra.UI/Pages/Project/SideBar/Palette/PalettePanelViewModel.h"
#include "Ivra.UI/Pages/Project/SideBar/Settings/SettingsPanelViewModel.h"
#include "Ivra.UI/Pages/Project/SideBar/Templates/TemplatesPanelViewModel.h"

namespace Ivra::UI {
namespace {

namespace Workspace = Settings::Workspace;

constexpr auto TimeToFade = 10s;
constexpr auto TimeToClose = 2500ms;

bool isSet(const Sdk::Setting<bool>& setting) { return Resolve<ISettings>()->Get(setting); }

}  // namespace

SideBarViewModel::SideBarViewModel(SideBarSide side, std::shared_ptr<IProject> project,
                                   std::shared_ptr<ProjectExit> exit, std::shared_ptr<InkPalette> palette)
    : _project(std::move(project)),
      _exit(std::move(exit)),
      _palette(std::move(palette)),
      _details(MakeShared<ProjectDetailsViewModel>(_project)),
      _import(MakeShared<ImportActionsGroup>(*_project)) {
  SetIsRight(side == SideBarSide::Right);
  SetOffersHome(!isSet(Workspace::DisableExit));
  SetOffersSave(!isSet(Workspace::DisableSaving));
  SetOffersShare(!isSet(Workspace::Ui::DisableShare));
  // Both toolboxes must be switched off and the project must have no local folders. A single local
  // folder is enough to keep the menu.
  SetTemplateMenuDisabled(isSet(Workspace::Ui::DisableStandardToolbox) &&
                          isSet(Workspace::Ui::DisableIntegratedToolbox) && _project->LocalToolboxItems().empty());
  if (const auto icon = _project->UniverseMetadata().GetFileResource(Core::DefaultMetadata::SideMenuIcon))
    SetCustomMenuIconSource(PictureSource(icon->File()));
  // CanSave is computed from the project, so nobody would hear that a first save has changed it
  // unless it is announced here.
  _following = _exit->Saved.Subscribe([this] {
    _details->Refresh();
    RaisePropertyChanged(&SideBarViewModel::canSaveChanged);
    Q_EMIT saved();
  });
}

void SideBarViewModel::Cleanup() {
  _toolbox.Clear();
  // The timer's callback holds a plain pointer to this bar, so the timer must not run on after the
  // cleanup.
  _leftAlone.Stop();
}

// Open, pinned or closed

void SideBarViewModel::ToggleOpen() {
  if (isSet(Settings::Kiosk)) return Safe::Forget(_exit->RequestCloseAsync({}, true));
  if (IsOpen()) return Close();

  // A panel chosen earlier is kept. Otherwise one is picked before the bar opens, so that it does
  // not open empty.
  if (CurrentPanel() == Panel::None) ShowPanel(TemplateMenuDisabled() ? Panel::Palette : Panel::Templates);
  setState(isSet(pinSetting()) ? SideBarState::Pinned : SideBarState::Open);
}

void SideBarViewModel::OnUserInteraction() {
  if (_state == SideBarState::Open || _state == SideBarState::Faded) setState(SideBarState::Open);
}

void SideBarViewModel::setState(SideBarState state) {
  using SideBarState::Open, SideBarState::Faded;
  // The new state is in place before the properties and the event tell of it, so whoever then asks
  // State() gets it. Entering Open again starts the ten seconds afresh but raises no event, since
  // nothing has changed.
  const SideBarState previous = std::exchange(_state, state);
  if (state == Open || state == Faded)
    _leftAlone.Start(state == Open ? Milliseconds(TimeToFade) : TimeToClose, [this] { onLeftAlone(); });
  else
    _leftAlone.Stop();

  SetIsOpen(state != SideBarState::Close);
  SetIsFaded(state == Faded);
  SetIsPinned(state == SideBarState::Pinned);
  if (state != previous) SideBarStateChanged.Raise(previous, state);
}

// Untouched, an open bar fades after 10 s and closes 2.5 s later, 12.5 s in all. While an import
// is active it goes back to Open instead, which gives it another 10 s.
void SideBarViewModel::onLeftAlone() {
  if (_state == SideBarState::Faded) return Close();
  setState(_import->IsActive() ? SideBarState::Open : SideBarState::Faded);
}

const Sdk::UserSetting<bool>& SideBarViewModel::pinSetting() const {
  return IsRight() ? Workspace::Sidebars::Right::IsPinned : Workspace::Sidebars::Left::IsPinned;
}

RelayCommand* SideBarViewModel::PinMenuCommand() {
  const auto toggle = [this] {
    // Both steps go by the old IsPinned, which changes only inside setState: from a pinned bar,
    // false is stored and the state becomes Open.
    Resolve<ISettings>()->Set(pinSetting(), !IsPinned());
    setState(IsPinned() ? SideBarState::Open : SideBarState::Pinned);
  };
  const auto details = [this] {
    return UIActionDetails{.Properties = {{"SideBarState", IsPinned() ? "Pinned" : "Open"}}};
  };
  return GetCheckCommand("SideMenu.Pin", toggle, {.Details = details});
}

void SideBarViewModel::RequestPin() {
  // The setter tells whether the value has changed. A second request therefore ends here and
  // cannot overwrite the remembered state with the first request's own pin. The stored pin setting
  // is not touched.
  if (!SetIsPinButtonEnabled(false)) return;
  _wasPinnedBeforeRequest = IsPinned();
  setState(SideBarState::Pinned);
}

void SideBarViewModel::ResetPin() {
  // A bar that was closed in the meantime stays closed, and one that was pinned before the request
  // stays pinned.
  if (SetIsPinButtonEnabled(true) && IsPinned() && !_wasPinnedBeforeRequest) setState(SideBarState::Open);
}

// The project's actions

bool SideBarViewModel::CanSave() const { return !_project->IsNew(); }

RelayCommand* SideBarViewModel::HomeAction() {
  return GetCheckCommand("Project.Home", [this] { return goHomeAsync(); });
}

Task<> SideBarViewModel::goHomeAsync() {
  // Pause counts as open but runs no timer, so the bar does not fade while the request to close is
  // pending.
  if (IsOpen() && !IsPinned()) setState(SideBarState::Pause);
  const RequestCloseResult result = co_await _exit->RequestCloseAsync({}, true);
  // Any state but Pause means that the bar was closed or pinned during the wait, and that choice
  // stands.
  if (!HasClosed(result) && _state == SideBarState::Pause) setState(SideBarState::Open);
}

RelayCommand* SideBarViewModel::SaveProjectAction() {
  return GetCheckCommand("Save", [this] { return _exit->SaveAsync(); });
}

RelayCommand* SideBarViewModel::ShareAction() {
  return GetCheckCommand("Project.Share", [] { return ShareDialog::ShowAsync(ShareMode::WorkspaceOrSelection); });
}

RelayCommand* SideBarViewModel::RenameProjectCommand() {
  return GetCheckCommand("SideBar.ProjectDetails.ProjectDetails.Rename", [this] { return renameAsync(); },
                         {.CanExecute = [this] { return CanSave() && OffersSave(); }});
}

Task<> SideBarViewModel::renameAsync() {
  const std::optional<QString> name = co_await AskNewProjectNameAsync(_project->Name());
  ClassLogger().UIAction(QString("SideBar.ProjectDetails.ProjectDetails.") + (name ? "DoRename" : "CancelRename"));
  if (name) co_await _exit->RenameAsync(*name);
}

// The toolbox

void SideBarViewModel::ShowPanel(Panel panel) {
  if (SetCurrentPanel(panel)) _toolbox.Replace(pageOf(panel));
}

Page SideBarViewModel::pageOf(Panel panel) {
  switch (panel) {
    case Panel::Templates:
      return Page::Of<TemplatesPanelViewModel>(_project);
    case Panel::Palette:
      // The page gets a plain pointer to this bar, which does not keep the bar alive.
      return Page::Of<PalettePanelViewModel>(_palette, static_cast<IPinSideBar*>(this));
    case Panel::Activities:
      return Page::Of<ActivitiesDashboardViewModel>(_project);
    case Panel::Settings:
      return Page::Of<SettingsPanelViewModel>(_project, _exit);
    case Panel::None:
      break;
  }
  return {};
}

}  // namespace Ivra::UI
