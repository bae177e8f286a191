#include "Ivra.UI/Pages/Start/Sources/SourceViewModel.h"

#include <QClipboard>
#include <QGuiApplication>

#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Core.UI/Storage/Universes/CloudUniverseSource.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/UI/ViewModels/MenuEntry.h"
#include "Ivra.UI/Pages/Common/InstallSamples.h"
#include "Ivra.UI/Pages/Common/RemoveSource.h"
#include "Ivra.UI/Pages/Common/UniverseOriginExtension.h"
#include "Ivra.UI/Pages/ProjectLoading/EnterProject.h"
#include "Ivra.UI/Pages/Start/Sources/BackgroundUpdatableSourceViewModel.h"
#include "Ivra.UI/Pages/Start/Sources/SourceSharing.h"
#include "Ivra.UI/Pages/Start/StartPageExtensions.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"

namespace Ivra::UI {
namespace {

/// Null for a source that needs none.
std::shared_ptr<ICloudSignIn> SignInOf(const IUniverseSource& source) {
  const auto* cloud = dynamic_cast<const Core::UI::CloudUniverseSource*>(&source);
  return cloud ? cloud->SignIn() : nullptr;
}

}  // namespace

std::shared_ptr<SourceViewModel> SourceViewModel::Create(std::stop_token visit, Source source) {
  const auto cloud = std::dynamic_pointer_cast<ICloudUniverseSource>(source);
  const std::shared_ptr<SourceViewModel> entry = cloud && cloud->CanBackgroundUpdate()
                                                     ? MakeShared<BackgroundUpdatableSourceViewModel>(visit, cloud)
                                                     : MakeShared<SourceViewModel>(visit);
  entry->AddSource(std::move(source));
  entry->SetReady();
  return entry;
}

SourceViewModel::SourceViewModel(std::stop_token visit) : _visit(std::move(visit)) {
  _subscriptions += _universes->UniverseRemoved.Subscribe([this](const QString& uid) {
    std::erase_if(_content.Universes, [&](const auto& each) { return each->UId() == uid; });
    _projects->OnUniverseRemoved(uid);
    OnLoadingChanged();
  });
  _subscriptions += _projects->Outdated.Subscribe([this] { Safe::Forget(RefreshCoreAsync()); });
  _subscriptions += Resolve<ISettings>()->ParameterChanged.Subscribe(
      [this](const QString&) { RaisePropertyChanged(&SourceViewModel::showDemoContentMessageChanged); });
}

void SourceViewModel::Cleanup() {
  _loads.Stop();
  _ready.SetCanceled();
  SetSelected(false);
}

void SourceViewModel::AddSource(Source source) {
  const auto place = source->Origin() == UniverseOrigin::Local ? _sources.begin() : _sources.end();
  if (const auto signIn = SignInOf(*source))
    _subscriptions += signIn->NeedsSignInChanged.Subscribe([this] { Q_EMIT needsSignInChanged(); });
  _sources.insert(place, std::move(source));
  RaiseAllPropertyChanged();
}

bool SourceViewModel::NeedsSignIn() const {
  const auto signIn = MainSource() ? SignInOf(*MainSource()) : nullptr;
  return signIn && signIn->NeedsSignIn();
}

bool SourceViewModel::ContainsSource(const QString& uid) const {
  return std::ranges::any_of(_sources, [&](const Source& each) { return each->UId() == uid; });
}

void SourceViewModel::SetSelected(bool isSelected) {
  if (std::exchange(_isSelected, isSelected) == isSelected) return;
  _projects->ResetSearch();
  if (isSelected && _universes->IsBackEnabled()) _universes->ShowCategory({});
  applyIfSelected();
  OnSelectedChanged();
}

QString SourceViewModel::Name() const { return MainSource() ? MainSource()->Name() : "Default"; }

QString SourceViewModel::Details() const {
  if (!MainSource()) return {};
  if (_place == Place::Silent || _place == Place::Away) return Res::Get("Source.Away");
  return origin() == UniverseOrigin::CustomUserLocalLocation ? MainSource()->Description() : MainSource()->Category();
}

QString SourceViewModel::OriginIcon() const { return GetIcon(origin()); }

QString SourceViewModel::ToString() const {
  return (MainSource() ? MainSource()->Category() : "Default") + " > " + Name();
}

UIActionDetails SourceViewModel::identification() const {
  return {.Properties = {{"Source", Name(), NameOf(origin())}}};  // A folder's id is its path.
}

// Its menu.

QVariantList SourceViewModel::MenuEntries() {
  QVariantList entries{MenuEntry(Res::Get("Source.Refresh"), "refresh", RefreshSourceCommand()),
                       MenuEntry(Res::Get("Source.Remove"), "remove_circle_outline", RemoveSourceCommand())};
  if (MainSource() && IsShareableSource(*MainSource()))
    entries << MenuEntry(Res::Get("Source.Share"), "share", ShareSourceCommand());
  return entries;
}

RelayCommand* SourceViewModel::RefreshSourceCommand() { return makeRefreshCommand(); }

RelayCommand* SourceViewModel::makeRefreshCommand() {
  const auto refresh = [this]() -> Task<> {
    const Subscription waiting = Framework::UserAction::Begin();
    co_await RefreshCoreAsync();
  };
  return GetCheckCommand("StartPage.RefreshSource", refresh, {.Details = [this] { return identification(); }});
}

RelayCommand* SourceViewModel::RemoveSourceCommand() {
  return GetCheckCommand(
      "StartPage.RemoveSource", [this] { return RemoveSourceAsync(MainSource()); },
      {.CanExecute = [this] { return canRemoveSource(); }, .Details = [this] { return identification(); }});
}

RelayCommand* SourceViewModel::ShareSourceCommand() {
  return GetCheckCommand("StartPage.ShareSource", [this] { return ShareSourceAsync(MainSource()); });
}

RelayCommand* SourceViewModel::CopyErrorDetailsCommand() {
  return GetCheckCommand("StartPage.Source.CopyErrorDetails",
                         [this] { QGuiApplication::clipboard()->setText(LoadingErrorDetails()); });
}

// The tiles that stand before its universes.

RelayCommand* SourceViewModel::NewEmptyProjectCommand() {
  const auto enter = [this] {
    EnterProject(_visit, [this](AppService& app) { app.OpenNewProject(MainSource()->EmptyUniverse()); });
  };
  const auto isEnabled = [this] {
    return MainSource() && (origin() == UniverseOrigin::Local || !MainSource()->ReadOnly());
  };
  return GetCheckCommand("Start.NewEmptyProject", enter,
                         {.CanExecute = isEnabled, .Details = [this] { return identification(); }});
}

bool SourceViewModel::CanCreateUniverse() const {
  return Resolve<StartPageExtensions>()->CreateUniverse && MainSource() && CanChangeUniverses(*MainSource());
}

RelayCommand* SourceViewModel::EditNewUniverseCommand() {
  return GetCheckCommand("Start.EditNewUniverse", [this]() -> Task<> {
    co_await Resolve<IStartStages>()->EnsureShellFullyInitializedAsync();
    Resolve<AppService>()->SetLastUniverse(MainSource()->UId());
    co_await Resolve<StartPageExtensions>()->CreateUniverse(MainSource());
  });
}

QString SourceViewModel::WhereUniversesGo() const {
  const bool isCloud = origin() == UniverseOrigin::CloudProvider;
  if (!MainSource() || !(isCloud ? !MainSource()->ReadOnly() : CanChangeUniverses(*MainSource()))) return {};
  const QString folder = _content.Folder && !isCloud ? _content.Folder->Path().ToString()
                                                     : Name() + '/' + Core::UI::StorageNames::ProductFolder;
  return Res::Format("StartPage.NoUniverses.Advice", folder);
}

bool SourceViewModel::ShowDemoContentMessage() const {
  const auto settings = Resolve<ISettings>();
  return origin() == UniverseOrigin::Local && HasUniverses() && _universes->IsEmpty() &&
         !Resolve<AppService>()->DisableDemoContent() && settings->IsSharedMode() &&
         !(settings->Get(Settings::Kiosk) && settings->Get(Settings::Tutorial::SkipInstallDemo));
}

RelayCommand* SourceViewModel::InstallDemoContentCommand() {
  return GetCheckCommand("StartPage.InstallSamples", [this]() -> Task<> {
    co_await InstallSamplesAsync();
    co_await RefreshCoreAsync();
  });
}

}  // namespace Ivra::UI
