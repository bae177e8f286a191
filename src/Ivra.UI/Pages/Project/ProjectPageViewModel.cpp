#include "Ivra.UI/Pages/Project/ProjectPageViewModel.h"

#include <QMimeData>

#include "Ivra.Core/Clipboard/ClipboardService.h"
#include "Ivra.Core/DebugCounter.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Platform/Storage/DesktopFiles.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"
#include "Ivra.UI/Pages/Project/Internal/DefaultInk.h"
#include "Ivra.UI/Pages/Project/Internal/DriveWatch.h"
#include "Ivra.UI/Pages/Project/Internal/ProjectExit.h"
#include "Ivra.UI/Pages/Project/Share/ShareDialog.h"
#include "Ivra.UI/Pages/Project/SideBar/Palette/InkPalette.h"
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"
#include "Ivra.UI/Pages/Settings/SettingsPageViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Services/Shell/UIService.h"

namespace Ivra::UI {
namespace {

/// A kind without a view of its own is shown as a folder is.
void lendFolderView() {
  if (const auto folder = Resolve<ResourceService>()->GetExtensionInfoById(Sdk::CoreItemExtensionInfos::Folder))
    WorkspaceItemInstance::SetFallbackView(folder->View);
}

/// A project that begins with nothing at all gets something to write on.
void showFirstSheet(IProject& project) {
  if (!project.IsNew() || project.IsCrashed() || !project.UniverseInfo()->IsEmpty() || !project.Workspace().IsEmpty())
    return;
  if (const auto sheet = project.GetOrCreatePluginItem<Items::BlanksheetExtension>(Items::BlanksheetPlugin::Id))
    Resolve<AppService>()->ShowItem(sheet);
}

QString countersOf(const IProject& project) {
  QStringList lines{
      Format("Favorites: {0}", project.Favorites().Count()),
      Format("History: {0}", project.History().Count()),
      Format("Workspace: {0}", project.Workspace().Count()),
  };
  for (const auto& [name, count] : Core::DebugCounter::Instance().Counts().asKeyValueRange())
    lines << Format("{0}: {1}", name, count);
  return lines.join('\n');
}

}  // namespace

// Its life

ProjectPageViewModel::ProjectPageViewModel()
    : _project(Resolve<AppService>()->RequireProject()),
      _exit(std::make_shared<ProjectExit>(Core::UI::Project::From(_project))),
      _background(MakeShared<ProjectBackgroundViewModel>(_project)),
      _bottomBar(MakeShared<BottomBarViewModel>(_project)) {
  const auto palette = MakeShared<InkPalette>(_project);
  _leftBar = MakeShared<SideBarViewModel>(SideBarSide::Left, _project, _exit, palette);
  _rightBar = MakeShared<SideBarViewModel>(SideBarSide::Right, _project, _exit, palette);

  const auto settings = Resolve<ISettings>();
  SetKiosk(settings->Get(Settings::Kiosk));
  SetCanGoBackToStartPage(!Kiosk() || !_project->IsKioskDefault());

  const auto& chromakey = _project->Chromakey();
  SetHasChromakey(chromakey.has_value());
  SetChromakeyColor(chromakey ? chromakey->BaseColor : Qt::transparent);
  SetHilightColor(chromakey ? chromakey->ContrastColor : _project->Theme().LightColor);
}

ProjectPageViewModel::~ProjectPageViewModel() = default;

void ProjectPageViewModel::OnNavigatedTo() {
  Safe::Check([this] { initialize(); }, "Initialize")
      .OnException([exit = _exit](SafeCheckExceptionArgs failure) -> Task<> {
        co_await failure.ShowMessageAsync();
        co_await exit->AbandonAsync();
      })
      .RunAndForget();
}

void ProjectPageViewModel::initialize() {
  _project->SetDefaultInk(DefaultInkOf(_project->UniverseMetadata(), *Resolve<ISettings>()));
  lendFolderView();
  _background->Initialize();
  followApplication();
  showFirstSheet(*_project);
  SetWorkspace(BoardSource::Of(_project));

  const std::stop_token token = _preparation.Restart();
  const auto report = [this, token](const QString& message, std::optional<double> fraction) {
    if (!token.stop_requested()) onItemPreparation(message, fraction);
  };
  Resolve<AppService>()->OnProjectWorkspaceReady({report, token});
}

void ProjectPageViewModel::followApplication() {
  const auto app = Resolve<AppService>();
  _subscriptions += app->CloseProjectRequested.Subscribe(
      [this] { Safe::Forget("onCloseProjectRequested", RequestCloseProjectAsync({}, true)); });
  _subscriptions += app->BottomBarPanelChangeRequested.Subscribe(
      [this](BottomBarPanel panel) { _bottomBar->OnBottomBarPanelChanged(panel); });
  const auto exports = Resolve<IExportService>();
  _subscriptions += exports->ExportStarted.Subscribe([this] { SetExportInProgress(true); });
  _subscriptions += exports->ExportEnded.Subscribe([this] { SetExportInProgress(false); });
  _driveWatch = std::make_unique<DriveWatch>(_project);
  _subscriptions += _standby->ResetRequested.Subscribe([this] { ResetProject(); });
  _standby->SetStandbyAfterDuration(Resolve<ISettings>()->Get(Settings::Workspace::AutoResetInterval));
}

void ProjectPageViewModel::onItemPreparation(const QString& message, std::optional<double> fraction) {
  if (!message.isEmpty() && !fraction) return;  // What one item says of itself.
  SetItemPreparationProgress(fraction.value_or(0));
  SetItemPreparation(fraction.has_value());
}

void ProjectPageViewModel::OnNavigatedFrom() {
  Cleanup();
  Safe::Forget("TidyUp", Resolve<UIService>()->TidyUpAsync());
}

void ProjectPageViewModel::Cleanup() {
  _preparation.Stop();
  _subscriptions.Clear();
  _counting.Reset();
  _driveWatch.reset();
  _standby->Cleanup();
  _leftBar->Cleanup();
  _rightBar->Cleanup();
  _background->Cleanup();
}

// Leaving it

Task<RequestCloseResult> ProjectPageViewModel::RequestCloseProjectAsync(std::shared_ptr<IAppActivation> activation,
                                                                        bool goBack) {
  return _exit->RequestCloseAsync(std::move(activation), goBack);
}

bool ProjectPageViewModel::OnCloseRequested() {
  if (_exit->IsComplete()) return true;
  Safe::Forget("onCloseRequested", closeWindowAsync());
  return false;
}

Task<> ProjectPageViewModel::closeWindowAsync() {
  const auto self = SharedFrom(this);
  try {
    if (HasClosed(co_await RequestCloseProjectAsync({}, false))) Resolve<UIService>()->CloseWindow();
  } catch (const std::exception&) {
    ClassLogger().Error("Failed to close app", std::current_exception());
  }
}

Task<> ProjectPageViewModel::HandleActivationAsync(std::shared_ptr<IAppActivation> activation) {
  const auto self = SharedFrom(this);
  co_await _exit->WhenSettledAsync();
  activation->Handled = !_exit->IsComplete();
  if (activation->Handled) co_await activation->HandleAsync(AppActivationUIContext::Project);
  if (activation->Handled) co_return;
  co_await _exit->WhenSettledAsync();
  if (_exit->IsComplete())  // The project was left while the activation looked for what it opens.
    co_return Resolve<UIService>()->ActivateShell(activation, Framework::Page::Of<StartPageViewModel>());
  activation->Handled = true;  // If the user keeps the project, no later page shall act on it.
  co_await RequestCloseProjectAsync(activation, true);
}

void ProjectPageViewModel::ResetProject() {
  Safe::Forget("ResetProjectAsync", _exit->ResetAsync(CanGoBackToStartPage()));
}

RelayCommand* ProjectPageViewModel::RefreshUniverseCommand() {
  return GetCheckCommand("RefreshUniverse", [this] { return refreshUniverseAsync(); });
}

Task<> ProjectPageViewModel::refreshUniverseAsync() {
  ClassLogger().UIAction("Shortcut.RefreshUniverse");
  _bottomBar->KeepCompactMode();
  const Task<> refresh = _exit->RefreshUniverseAsync(
      Res::Get("ProjectPage.RefreshUniverse"),
      Framework::Page::Of<ProjectLoadingPageViewModel>(ProjectLoadingArgs{.IsForAuthor = true}));
  if (const auto failure = co_await FailureOf(refresh)) ClassLogger().Error("Refresh failed", failure);
}

RelayCommand* ProjectPageViewModel::SettingsCommand() {
  return GetCheckCommand("ProjectPage.OpenSettings", [this] { return openSettingsAsync(); });
}

Task<> ProjectPageViewModel::openSettingsAsync() {
  ClassLogger().Info("Opening settings from projectPage");
  _bottomBar->KeepCompactMode();
  const Task<> refresh = _exit->RefreshUniverseAsync(
      Res::Get("ProjectPage.OpenSettings"),
      Framework::Page::Of<SettingsPageViewModel>(SettingsPageArgs{.ReturnToProject = true}));
  if (const auto failure = co_await FailureOf(refresh)) ClassLogger().Error("Opening settings failed", failure);
}

// Commands and keys

RelayCommand* ProjectPageViewModel::ShareFavoritesCommand() {
  return GetCheckCommand("Project.Favorites.OpenShare", [] { return ShareDialog::ShowAsync(ShareMode::Selection); });
}

Task<> ProjectPageViewModel::PasteClipboardAsync() {
  const auto isTypedIn = [](const auto& shown) { return shown->InteractionState().IsTextInput; };
  if (std::ranges::any_of(_project->AllWorkspaceInstances(), isTypedIn)) co_return;  // Its field gets the paste.
  if (!_bottomBar->Offers(BottomBarPanel::Imported)) co_return;
  ClassLogger().UIAction("Clipboard.Paste.Shortcut");
  co_await Resolve<ITaskService>()->CheckAsync([] { return Resolve<AppService>()->ImportClipboardAsync(); });
}

void ProjectPageViewModel::Drop(const QList<QUrl>& dropped, const QByteArray& png, const QString& html, QPointF place) {
  if (!_bottomBar->Offers(BottomBarPanel::Imported) || Resolve<IUIService>()->HasOpenPopups()) return;
  QList<QUrl> urls;
  std::ranges::copy_if(dropped, std::back_inserter(urls), &Platform::IsFileAddress);
  if (const QUrl picture = Core::AddressOfPictureIn(html); urls.isEmpty() && !picture.isEmpty()) urls << picture;
  if (urls.isEmpty() && png.isEmpty()) return;
  ClassLogger().UIAction("Files.Drop");
  Safe::Forget("Drop", Resolve<ITaskService>()->CheckAsync([urls, png, place]() -> Task<> {
    QMimeData package;
    package.setUrls(urls);
    package.setData("image/png", png);
    co_await Resolve<AppService>()->ImportDataPackageAsync(&package, place);
  }));
}

void ProjectPageViewModel::OnKeyUp(int key, bool withControl) {
  const bool hasPopups = Resolve<IUIService>()->HasOpenPopups();
  switch (_shortcuts.OnKeyUp(key, withControl)) {
    case Shortcuts::Action::Paste:
      return Safe::Forget("onCoreWindowKeyUp", PasteClipboardAsync());
    case Shortcuts::Action::RefreshUniverse:
      if (!hasPopups) RefreshUniverseCommand()->Execute();
      return;
    case Shortcuts::Action::ToggleDebug:
      return toggleDebug();
    case Shortcuts::Action::OpenSettings:
      if (!hasPopups) SettingsCommand()->Execute();
      return;
    case Shortcuts::Action::None:
      return;
  }
}

void ProjectPageViewModel::toggleDebug() {
  SetShowDebug(!ShowDebug());
  const auto count = [this] { SetDebugCounters(countersOf(*_project)); };
  _counting = ShowDebug() ? Core::DebugCounter::Instance().Changed.Subscribe(count) : Subscription();
  count();
}

}  // namespace Ivra::UI
