#include "Ivra.UI/Pages/Start/StartPageViewModel.h"

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/UI/ViewModels/MenuEntry.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Platform/Clipboard.h"
#include "Ivra.UI/Pages/Common/AddLocalSource.h"
#include "Ivra.UI/Pages/ProjectLoading/EnterProject.h"
#include "Ivra.UI/Pages/ProjectLoading/KioskUniverse.h"
#include "Ivra.UI/Pages/Settings/SettingsPageViewModel.h"
#include "Ivra.UI/Pages/Start/RatingPrompt.h"
#include "Ivra.UI/Pages/Start/Sources/BackgroundUpdatableSourceViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageExtensions.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"

namespace Ivra::UI {
namespace {

using Framework::UI::HostedView;
namespace Start = Settings::Start;

constexpr double MinutesUntilSignOut = 10;

QString viewAt(const QString& file) { return "qrc:/Ivra/UI/Pages/Start/" + file; }

}  // namespace

// Coming and going.

StartPageViewModel::StartPageViewModel() : _settings(Resolve<ISettings>()) {}

void StartPageViewModel::OnNavigatedTo() {
  Safe::Forget(Resolve<IStartStages>()->EnsureShellFullyInitializedAsync());
  _account->Initialize();
  const auto app = Resolve<AppService>();
  const Core::UI::LastProjectInfo last = app->LastProject();
  app->ClearLastProject();

  SetSourcesLoading(true);
  followSources();
  _subscriptions += app->Universes()->Sources().CollectionChanged.Subscribe([this](const auto&) { followSources(); });
  _subscriptions += _settings->ParameterChanged.Subscribe([this](const QString&) { showSelected(); });
  for (const auto order : {&StartPageViewModel::sortByIndexChanged, &StartPageViewModel::authorIndexChanged})
    _subscriptions += RegisterPropertyChanged(order, [this] { showSelected(); });

  _departure.SetMinutes(_settings->IsSharedMode() ? MinutesUntilSignOut : 0);
  _subscriptions +=
      _departure.Idle.Subscribe([] { Safe::Forget(Resolve<IMicrosoftAccountsService>()->ForgetAccountsAsync()); });

  for (const Core::DamagedFile& file : Resolve<SettingsService>()->DamagedFiles())
    _subscriptions += ShowNotice(file.Message());

  _wantsOpenAction = !last.ProjectUId.isEmpty();
  Entry first = entryOf(Core::IvraUri::GetRootParts(last.UniverseUId, 2).value_or(QString()));
  const Entry starting = entryOf(_settings->Get(Start::Sources::DefaultUId));
  if (!first || (starting && _settings->Get(Settings::Kiosk))) first = starting;
  Select(first ? first.get() : _defaultSource.get());
  Safe::Forget(loadSourcesAsync(!last.UniverseUId.isEmpty()));
  Safe::Forget(awaitKioskUniverseAsync(_awaiting.Restart()));
}

Task<> StartPageViewModel::loadSourcesAsync(bool isBackFromProject) {
  const auto self = SharedFrom(this);
  const std::exception_ptr failure = co_await FailureOf(Resolve<UniverseService>()->EnsureSourcesLoadedAsync());
  _defaultSource->SetReady();
  SetSourcesLoading(false);
  _sourcesLoaded.SetResult();
  if (!_visit.stop_requested())
    for (const QString& key : Resolve<SettingsService>()->WrongKinds())
      _subscriptions += ShowNotice(Res::Format("StartPage.SettingOfWrongKind", key));
  if (failure) std::rethrow_exception(failure);
  Safe::Forget(watchFoldersAsync());
  if (isBackFromProject && !_visit.stop_requested()) co_await RequestRateAndReviewAppAsync();
}

Task<> StartPageViewModel::watchFoldersAsync() {
  const auto self = SharedFrom(this);
  for (;; co_await Delay(30s, _visit.get_token()))
    for (const Entry& entry : _sources.Snapshot()) Safe::Forget(entry->LookForFolderAsync());
}

/// A kiosk comes here when its universe is away, and leaves by itself.
Task<> StartPageViewModel::awaitKioskUniverseAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  for (;;) {
    co_await Delay(30s, run);
    if (!_settings->Get(Settings::Kiosk)) continue;
    const auto universes = co_await FindKioskUniversesAsync();
    ThrowIfStopped(run);
    if (Resolve<IUIService>()->HasOpenPopups()) continue;  // Staff may have come meanwhile.
    _isKioskEmpty = universes.empty();
    const bool showsThem = !universes.empty() && _selected->ContainsSource(universes.front()->Source()->UId());
    const bool showsNone = _selected->Universes()->IsEmpty();
    // Else staff have selected another location, or the selected one makes the kiosk, which would end.
    if (universes.size() == 1 && (showsThem || (showsNone && !_selected->MakesKiosk()))) {
      co_await ApplyKioskSettingsAsync();
      ThrowIfStopped(run);
      co_return EnterProject([&](AppService& app) { app.OpenDefaultProject(universes.front()); });
    }
    if (showsThem && showsNone) Safe::Forget(_selected->RefreshCoreAsync());
    if (_isKioskEmpty) update();
  }
}

void StartPageViewModel::OnNavigatedFrom() {
  _visit.request_stop();
  _awaiting.Stop();
  _subscriptions.Clear();
  _followingSelected.Clear();
  _account->Cleanup();
  _standby->Cleanup();
  _departure.SetMinutes(0);
  _defaultSource->Cleanup();
  for (const Entry& entry : _sources.Snapshot()) entry->Cleanup();
  // The next board may be somebody else's.
  if (_settings->IsSharedMode() && Resolve<Platform::Clipboard>()->IsOwn()) Resolve<Platform::Clipboard>()->Clear();
}

void StartPageViewModel::OnBackRequested() {
  if (IsOpenAction()) return;
  const auto viewer = std::dynamic_pointer_cast<IUniversesViewer>(Viewer().ViewModel);
  if (viewer && viewer->GoBack()) return;
  if (_selected->Universes()->IsBackEnabled()) _selected->Universes()->BackCommand()->Execute();
}

Task<> StartPageViewModel::HandleActivationAsync(std::shared_ptr<IAppActivation> activation) {
  const auto self = SharedFrom(this);
  co_await _sourcesLoaded.GetTask();
  co_await activation->HandleAsync(AppActivationUIContext::Start);
  if (activation->CurrentSource) present(entryOf(activation->CurrentSource->UId()));
}

RelayCommand* StartPageViewModel::SettingsCommand() {
  return GetCheckCommand("StartPage.NavigateTo.Settings",
                         [] { Resolve<IUIService>()->NavigateTo<SettingsPageViewModel>(); });
}

// What the settings say.

QString StartPageViewModel::AppTitle() const { return Platform::ApplicationPackage::Current().DisplayName; }
QString StartPageViewModel::VersionNumber() const { return Platform::ApplicationPackage::Current().Version.AsString(); }
bool StartPageViewModel::AppLogoDisabled() const { return _settings->Get(Start::Ui::HideLogo); }
bool StartPageViewModel::SourcesDisabled() const { return _settings->Get(Start::Sources::Hide); }
bool StartPageViewModel::ShowSourcesPanel() const { return _forceShowSources || !SourcesDisabled(); }
bool StartPageViewModel::NewPanelDisabled() const { return _settings->Get(Start::Projects::New::Hide); }
bool StartPageViewModel::OpenPanelDisabled() const { return _settings->Get(Start::Projects::Open::Hide); }
bool StartPageViewModel::EmptyUniverseDisabled() const {
  return _settings->Get(Start::Projects::New::EmptyUniverse::Hide);
}

QString StartPageViewModel::NewPanelHeader() const {
  return OpenPanelDisabled() ? QString() : Res::Get("StartPage.New");
}

QString StartPageViewModel::DefaultEmptyUniverseName() const {
  const QString name = _settings->Get(Start::Projects::New::EmptyUniverse::Name);
  return name.isEmpty() ? Res::Get("StartPage.EmptyWorkspace") : name;
}

void StartPageViewModel::ForceShowSources() {
  Safe::Forget(awaitKioskUniverseAsync(_awaiting.Restart()));  // Staff have time to reach the settings.
  _forceShowSources = true;
  RaisePropertyChanged(&StartPageViewModel::showSourcesPanelChanged);
}

// The list of sources.

void StartPageViewModel::followSources() {
  const auto all = Resolve<UniverseService>()->Sources().Snapshot();
  for (const Entry& entry : _sources.Snapshot())
    if (entry != _defaultSource && !Contains(all, entry->MainSource())) removeSource(entry);

  int place = 0;
  for (const auto& source : all) {
    try {
      const Entry known = entryOf(source->UId());
      place = std::max(place, _sources.IndexOf((known ? known : addSource(source, place)).get()) + 1);
    } catch (const Exception&) {
      ClassLogger().Warn("failed to add source " + source->UId(), std::current_exception());
    }
  }
}

StartPageViewModel::Entry StartPageViewModel::addSource(const SourceViewModel::Source& source, int place) {
  if (source->Origin() == UniverseOrigin::Local || source->Origin() == UniverseOrigin::Samples) {
    _defaultSource->AddSource(source);
    if (source->Origin() == UniverseOrigin::Local) _defaultSource->SetReady();  // The samples come before it.
    if (_sources.IndexOf(_defaultSource.get()) < 0) _sources.Insert(place, _defaultSource);
    return _defaultSource;
  }
  const Entry entry = SourceViewModel::Create(_visit.get_token(), source);
  _sources.Insert(place, entry);
  const bool isAwaited = (_selectNextAddedSource && !SourcesLoading()) || source->IsStartingSource();
  if (isAwaited && _selected->IsSelected()) {  // Else the page is yet to make its first choice.
    _selectNextAddedSource = false;
    present(entry);
  }
  return entry;
}

void StartPageViewModel::removeSource(const Entry& entry) {
  entry->Cleanup();
  _sources.Remove(entry.get());
  if (entry != _selected) return;
  const Entry starting = entryOf(_settings->Get(Start::Sources::DefaultUId));
  present(starting ? starting : _defaultSource);
}

StartPageViewModel::Entry StartPageViewModel::entryOf(const QString& sourceUId) const {
  for (const Entry& entry : _sources.Snapshot())
    if (entry->ContainsSource(sourceUId)) return entry;
  return nullptr;
}

QVariantList StartPageViewModel::AddSourceEntries() {
  RelayCommand* addCloud = GetCheckCommand<Sdk::AddSourceCommand>({},
                                                                  [this](const Sdk::AddSourceCommand& command) {
                                                                    _selectNextAddedSource = true;
                                                                    return InvokeAsync(command.ExecuteAsync);
                                                                  },
                                                                  {.CanExecute = &Sdk::AddSourceCommand::CanExecute});
  QVariantList entries{MenuEntry(Res::Get("StartPage.LocalFolder"), "folder", AddLocalSourceCommand())};
  for (const StorageProviderInfo& cloud : Resolve<UniverseService>()->GetSourceProviders())
    for (const Sdk::AddSourceCommand& command : cloud.Provider->AddSourceCommands())
      entries << MenuEntry(command.Name, "cloud", addCloud, QVariant::fromValue(command));
  return entries;
}

RelayCommand* StartPageViewModel::AddLocalSourceCommand() {
  return GetCheckCommand({}, [this]() -> Task<> {
    if (const auto source = co_await AddLocalSourceAsync("Start.AddDiscoverySource")) present(entryOf(source->UId()));
  });
}

RelayCommand* StartPageViewModel::AccountCommand() {
  return GetCheckCommand("Start.MSAccount", [this] {
    _selectNextAddedSource = true;
    return Resolve<IMicrosoftAccountsService>()->ManageAccountsAsync();
  });
}

// The selected source.

SourceViewModel* StartPageViewModel::SelectedSource() const { return _selected.get(); }

void StartPageViewModel::Select(SourceViewModel* source) {
  if (!source || source->IsSelected() || _visit.stop_requested()) return;
  ClassLogger().UIAction("Start.Source.Show", {.Properties = {{"Source", source->ToString(), "anonym"}}});
  _followingSelected.Clear();
  _selected->SetSelected(false);
  ReleaseLater(std::exchange(_selected, SharedFrom(source)));
  _wantsTiles = _lacksViewer = false;
  show({});
  const bool hasLocalCopy = qobject_cast<BackgroundUpdatableSourceViewModel*>(source);
  SetUpdateButton(hasLocalCopy ? HostedView{viewAt("Sources/BackgroundUpdateButton.qml"), _selected} : HostedView());

  _followingSelected += source->PropertyChanged.Subscribe([this](std::string_view name) {
    if (name.empty()) update();
  });
  _followingSelected += source->Refreshed.Subscribe([this] {
    _wantsTiles = _lacksViewer = false;
    update();
  });
  source->SetSelected(true);
  showSelected();
}

void StartPageViewModel::present(const Entry& entry) {
  if (!entry) return;
  _wantsOpenAction = false;
  Select(entry.get());
  showSelected();
}

void StartPageViewModel::MoveToSource(int offset) {
  Select(qobject_cast<SourceViewModel*>(_sources.Get(_sources.IndexOf(_selected.get()) + offset)));
}

bool StartPageViewModel::IsOpenAction() const {
  return !OpenPanelDisabled() && (_wantsOpenAction || NewPanelDisabled());
}

void StartPageViewModel::ChooseAction(bool isOpenAction) {
  ClassLogger().UIAction("StartPage.Tab", {.Properties = {{"Tab", isOpenAction ? "Open" : "New"}}});
  _wantsOpenAction = isOpenAction;
  _selected->Projects()->ResetSearch();
  showSelected();
}

Task<> StartPageViewModel::LoadedAsync() {
  return IsOpenAction() ? _selected->EnsureProjectsLoadedAsync() : _selected->EnsureUniversesLoadedAsync();
}

void StartPageViewModel::showSelected() {
  _selected->Projects()->SetOrder(SortByEnum(std::max(0, SortByIndex())), FilterAuthorEnum(std::max(0, AuthorIndex())));
  Safe::Forget("selectSource", LoadedAsync());
  update();
}

// What stands below the tabs.

StartPageMode StartPageViewModel::SourceStartPageMode() const {
  if (IsOpenAction()) return StartPageMode::None;
  if (!_selected->HasUniverses()) return StartPageMode::Loading;
  if (_lacksViewer) return StartPageMode::Default;
  if (_selected->UniverseSelector()) return StartPageMode::UniverseSelector;
  const StartPageMode wanted = _settings->Get(Start::Ui::Mode);
  return Resolve<StartPageExtensions>()->Viewers.contains(wanted) ? wanted : StartPageMode::Default;
}

bool StartPageViewModel::HasViewer() const {
  const StartPageMode mode = SourceStartPageMode();
  return mode == StartPageMode::Map || mode == StartPageMode::Categories || mode == StartPageMode::UniverseSelector;
}

StartPageMode StartPageViewModel::UserModeOrSourceMode() const {
  return _wantsTiles && HasViewer() ? StartPageMode::Default : SourceStartPageMode();
}

QVariantList StartPageViewModel::ViewerEntries() {
  RelayCommand* toggle = GetCheckCommand("Start.UpdateStartPageMode", [this] {
    _wantsTiles = !_wantsTiles;
    update();
  });
  return {_wantsTiles ? MenuEntry(Res::Get("StartPage.HideDefaultUniverseViewer"), "grid_off", toggle)
                      : MenuEntry(Res::Get("StartPage.ShowDefaultUniverseViewer"), "grid_view", toggle)};
}

void StartPageViewModel::OnViewerFailed() {
  _lacksViewer = true;
  update();
}

HostedView StartPageViewModel::makeViewer(StartPageMode mode) {
  try {
    if (mode != StartPageMode::UniverseSelector) {
      const HostedView viewer = Resolve<StartPageExtensions>()->Viewers.at(mode)(_selected);
      _lacksViewer = viewer.Address.isEmpty();
      return viewer;
    }
    const auto [address, viewModel] = _selected->UniverseSelector()->GetExtensionView();
    return {address, viewModel};
  } catch (const std::exception&) {
    ClassLogger().Error("Cannot show the viewer " + NameOf(mode), std::current_exception());
    _lacksViewer = true;
    return {};
  }
}

void StartPageViewModel::show(const HostedView& viewer) {
  const auto failing = std::dynamic_pointer_cast<IUniversesViewer>(viewer.ViewModel);
  _viewerFailure = failing ? failing->Failed.Subscribe([this] { OnViewerFailed(); }) : Subscription();
  SetViewer(viewer);
}

void StartPageViewModel::update() {
  if (!HasViewer() || _wantsTiles)
    show({});
  else if (Viewer().Address.isEmpty())
    show(makeViewer(SourceStartPageMode()));

  HostedView panel, status;
  const bool goesOnByItself = _settings->Get(Settings::Kiosk) && !_selected->NeedsSignIn();
  const QString awaited = viewAt("Sources/AwaitedContentView.qml");
  if (_selected->LoadingError() && !(IsOpenAction() && _selected->HasProjects()))
    status = {goesOnByItself ? awaited : viewAt("Sources/SourceErrorView.qml"), _selected};
  else if (!(IsOpenAction() ? _selected->HasProjects() : _selected->HasUniverses()))
    status = {goesOnByItself && _isKioskEmpty ? awaited : viewAt("Sources/SourceLoadingView.qml"), _selected};
  else if (IsOpenAction())
    panel = {viewAt("Projects/StartOpenControl.qml"), _selected->Projects()};
  else if (goesOnByItself && EmptyUniverseDisabled() && _selected->Universes()->IsEmpty())
    status = {awaited, _selected};
  else if (UserModeOrSourceMode() == StartPageMode::Default)
    panel = {viewAt("Universes/DefaultUniversesViewer.qml"), _selected};
  SetPanel(panel);
  SetStatus(status);
  _standby->SetStandbyAfterDuration(_settings->Get(Settings::Workspace::AutoResetInterval));
  RaiseAllPropertyChanged();
}

}  // namespace Ivra::UI
