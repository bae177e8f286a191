// How a source's settings, universes and projects are read, and read again.
#include <QDir>

#include "Ivra.Core.UI/Model/BackgroundHelper.h"
#include "Ivra.Core.UI/Model/Standby.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Core.UI/Storage/UniverseSelectorFactory.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.UI/Pages/Start/Sources/SourceViewModel.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"

namespace Ivra::UI {
namespace {

/// A failure is shown in a dialog, and leaves the list empty.
template <class T>
Task<std::vector<T>> listOrExplainAsync(Task<std::vector<T>> listing, std::stop_token run) {
  const bool isKiosk = Resolve<ISettings>()->Get(Settings::Kiosk);  // Nobody would close the dialog.
  auto found =
      co_await Resolve<ITaskService>()->CheckAsync([&] { return WaitAsync(listing, run); }, {.Silent = isKiosk});
  ThrowIfStopped(run);
  co_return std::move(found).value_or(std::vector<T>());
}

/// A few universes at a time, so that their answers never crowd the home thread.
Task<std::vector<std::shared_ptr<IProjectFileInfo>>> listProjectsAsync(UniverseListViewModel::UniverseInfos universes,
                                                                       std::stop_token run) {
  constexpr int atOnce = 8;
  std::vector<std::shared_ptr<IProjectFileInfo>> files;
  for (auto next = universes.begin(); next != universes.end() && !run.stop_requested();) {
    const auto first = std::exchange(next, std::ranges::next(next, atOnce, universes.end()));
    std::ranges::move(co_await Framework::SelectManyAsync(
                          std::vector(first, next), [](const auto& each) { return each->GetProjectFilesAsync(); }),
                      std::back_inserter(files));
  }
  co_return files;
}

}  // namespace

SourceViewModel::Stage::Stage(SourceViewModel& owner, Step step, const char* errorKey)
    : Run([&owner, this, step, errorKey] { return owner.runStageAsync(*this, step, errorKey); }) {}

bool SourceViewModel::Loading() const {
  return _settingsStage.IsRunning || _universesStage.IsRunning || _projectsStage.IsRunning;
}

bool SourceViewModel::MakesKiosk() const {
  return _content.Settings && _content.Settings->GetValue(Settings::Kiosk.Key, false);
}

Task<> SourceViewModel::runStageAsync(Stage& stage, Step step, const char* errorKey) {
  const auto self = SharedFrom(this);
  const std::stop_token run = _run;
  if (run.stop_requested()) co_return;
  stage.IsRunning = true;
  OnLoadingChanged();

  const std::exception_ptr failure = co_await FailureOf((this->*step)(run));
  if (run.stop_requested()) co_return;
  if (failure) {
    SetLoadingErrorDetails(MessageOf(failure));
    SetLoadingErrorInfo(Res::Get(errorKey));
  }
  stage.IsRunning = false;
  stage.IsDone = true;
  if (&stage == &_settingsStage) applyIfSelected();
  OnLoadingChanged();
}

void SourceViewModel::applyIfSelected() {
  _damageNotice.Reset();
  if (!IsSelected() || !_settingsStage.IsDone) return;
  if (const auto main = std::dynamic_pointer_cast<UniverseSourceBase>(MainSource()); main && main->DamagedSettings())
    _damageNotice = ShowNotice(main->DamagedSettings()->Message());
  // The page makes its viewer as soon as the settings change, in these colours.
  Resolve<IUIService>()->UpdateShellBackgroundImage(_content.Background, SourceTheme());
  QStringList ids;
  for (const Source& source : _sources) ids.append(source->UId());
  Resolve<SettingsService>()->SetCurrentSource(_content.Settings.get(), ids);
}

Task<> SourceViewModel::initializeSettingsAndMetadataAsync(std::stop_token run) {
  co_await _ready.GetTask();
  const Source source = MainSource();
  if (!source) co_return;
  const auto folder = co_await source->GetFolderAsync();
  ThrowIfStopped(run);
  _content.Folder = folder;

  const auto settings = co_await source->ReadSettingsAsync();
  ThrowIfStopped(run);
  _content.Settings = settings;  // They hold also where the rest cannot be read.
  if (folder && !co_await IsThereAsync(folder))
    throw FileNotFoundException(Res::Format("UniverseService.NoSuchFolder", folder->Path().ToString()));
  const auto metadata = co_await source->ReadMetadataAsync();
  ThrowIfStopped(run);
  _content.Metadata = metadata;
  if (!metadata) co_return;

  const auto find = [&](const Core::MetadataInfo& kind) { return metadata->GetFileResource(kind.Name); };
  const double ratio = Core::UI::BackgroundHelper::ScreenAspectRatio(*Resolve<IUIService>());
  if (const auto background = Core::UI::BackgroundHelper::GetBackgroundImage(find, ratio))
    _content.Background = background->File();
  Safe::Forget(initializeStandbyAsync(run));
  co_await initializeUniverseSelectorAsync(run);
}

Task<> SourceViewModel::initializeUniverseSelectorAsync(std::stop_token run) {
  const auto document = _content.Metadata->GetFileResource(Core::DefaultMetadata::UniverseSelector);
  if (!document) co_return;
  co_await WaitAsync(Resolve<IStartStages>()->EnsureShellFullyInitializedAsync(), run);
  const auto selector = Core::UI::UniverseSelectorFactory::CreateUniverseSelector(*Resolve<ResourceService>(),
                                                                                  SharedFrom(this), document);
  const auto failure = selector ? co_await FailureOf(selector->EnsureInitializedAsync()) : nullptr;
  ThrowIfStopped(run);
  if (failure)
    ClassLogger().Warn("The universes are shown without their selector", failure);
  else
    _content.Selector = selector;
}

/// The tiles don't wait for this.
Task<> SourceViewModel::initializeStandbyAsync(std::stop_token run) {
  const auto self = SharedFrom(this);
  const auto media = Core::UI::Standby::FindMedia(*_content.Metadata);
  if (media.empty()) co_return;
  co_await Resolve<IStartStages>()->EnsureShellFullyInitializedAsync();
  auto instances =
      co_await Core::UI::Standby::CreateInstancesAsync(media, Resolve<ResourceService>(), {.CancellationToken = run});
  if (run.stop_requested()) co_return;
  _content.Standby = std::move(instances);
}

Task<> SourceViewModel::initializeUniversesAsync(std::stop_token run) {
  co_await EnsureSettingsAndMetadataAsync();
  if (run.stop_requested() || LoadingError()) co_return;
  const auto listing =
      Framework::SelectManyAsync(_sources, [](const Source& each) { return each->GetUniversesAsync(); });
  auto universes = co_await listOrExplainAsync(listing, run);
  ThrowIfStopped(run);
  _content.Universes = std::move(universes);
  co_await _universes->ShowAsync(_content.Universes, _content.Folder, _content.Metadata, run);
}

Task<> SourceViewModel::initializeProjectsAsync(std::stop_token run) {
  co_await EnsureUniversesLoadedAsync();
  if (run.stop_requested() || !MainSource()) co_return;
  const auto empty = MainSource()->EmptyUniverse();
  if (LoadingError()) {  // Those on this computer open without it. On a shared one they may be somebody else's.
    if (Resolve<ISettings>()->IsSharedMode()) co_return;
    auto kept = co_await ResultOr(empty->GetProjectFilesAsync(), {});
    ThrowIfStopped(run);
    co_return co_await _projects->ShowAsync(std::move(kept), SourceTheme(), run);
  }
  auto universes = _content.Universes;
  if (std::ranges::none_of(universes, [&](const auto& each) { return each->Equals(*empty); }))
    universes.push_back(empty);
  auto files = co_await listOrExplainAsync(listProjectsAsync(std::move(universes), run), run);
  if (origin() == UniverseOrigin::Local && !Resolve<ISettings>()->IsSharedMode()) {
    const auto away = co_await ResultOr(
        AppStorageService::GetProjectsOfDrivesAwayAsync(empty, Resolve<UniverseService>()->Sources().Snapshot()), {});
    const auto pathOf = [](const auto& each) { return each->StorageFile()->Path(); };
    for (const auto& file : away)  // Those of any source may be listed already.
      if (std::ranges::find(files, pathOf(file), pathOf) == files.end()) files.push_back(file);
  }
  ThrowIfStopped(run);
  co_await _projects->ShowAsync(std::move(files), SourceTheme(), run);
}

Task<> SourceViewModel::RefreshCoreAsync() {
  const auto self = SharedFrom(this);
  if (_run.stop_requested()) co_return;  // It is no longer on the page.
  const std::stop_token run = _run = _loads.Restart();
  for (Stage* stage : {&_settingsStage, &_universesStage, &_projectsStage}) {
    stage->Run.Reset();
    stage->IsRunning = stage->IsDone = false;
  }
  SetLoadingErrorInfo({});
  SetLoadingErrorDetails({});
  OnLoadingChanged();
  _content = {};
  _universes->Clear();
  _projects->Clear();
  for (const Source& source : _sources) source->Invalidate();

  co_await EnsureProjectsLoadedAsync();
  if (!run.stop_requested()) Refreshed.Raise();
}

Task<> SourceViewModel::LookForFolderAsync() {
  const auto self = SharedFrom(this);
  const auto local = std::dynamic_pointer_cast<LocalUniverseSource>(MainSource());
  const bool hasNone = local && _settingsStage.IsDone && !_content.Folder;  // Its disk may only have been asleep.
  if (hasNone && co_await ResultOr(local->GetFolderAsync(), nullptr)) co_return co_await RefreshCoreAsync();
  if (local && local->ReadOnly()) {  // A save may have found its disk, or only one universe, away.
    co_await local->LookAtDiskAsync();
    if (!_run.stop_requested() && !local->ReadOnly()) OnLoadingChanged();
  }
  if (origin() != UniverseOrigin::CustomUserLocalLocation) co_return;
  const FilePath path = (co_await MainSource()->GetFolderAsync())->Path();
  const auto look = [path] {
    if (!Disk::Exists(path)) return Place::Away;
    // A share may be mounted there later. Where it is slow, to look at all that it has would take too long.
    return QDir(path.ToString()).isEmpty() ? Place::Empty : Place::Filled;
  };
  const Place place = co_await ResultOr(AskDisk(path, look), Place::Silent);
  if (_run.stop_requested() || place == std::exchange(_place, place)) co_return;
  OnLoadingChanged();
  const bool isBack = place == Place::Filled && _settingsStage.IsDone && _universes->IsEmpty();
  // Somebody else may stand at a shared computer once a stick was taken along. A share may only be slow.
  const bool isTaken = place == Place::Away || place == Place::Empty;
  const bool forgets = isTaken && Resolve<ISettings>()->IsSharedMode();
  if (isBack || forgets) co_await RefreshCoreAsync();
}

std::vector<std::shared_ptr<Sdk::ISourceUniverseActionViewModel>> SourceViewModel::UniverseEntries() const {
  const auto& universes = _universes->All();
  return {universes.begin(), universes.end()};
}

}  // namespace Ivra::UI
