#include "Ivra.UI/Pages/Start/Sources/BackgroundUpdatableSourceViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI {

using enum BackgroundUpdateEndStatus;

BackgroundUpdatableSourceViewModel::BackgroundUpdatableSourceViewModel(std::stop_token visit,
                                                                       std::shared_ptr<ICloudUniverseSource> cloud)
    : SourceViewModel(std::move(visit)), _cloud(std::move(cloud)) {
  if (_progress->Status() == BackgroundUpdateStatus::NotStarted)
    Safe::Forget(_cloud->StartOrAttachBackgroundUpdateAsync(SourceCacheUpdateMode::Resume));
}

BackgroundUpdateEndStatus BackgroundUpdatableSourceViewModel::endStatus() const {
  return _progress->Status() == BackgroundUpdateStatus::Done ? _progress->EndStatus() : Undefined;
}

bool BackgroundUpdatableSourceViewModel::IsUpdating() const {
  return _progress->Status() == BackgroundUpdateStatus::Running;
}

double BackgroundUpdatableSourceViewModel::LoadingProgress() const {
  const double progress = _progress->Progress().value_or(0);
  return IsUpdating() && progress > 0 ? progress : -1;
}

QString BackgroundUpdatableSourceViewModel::LoadingInfo() const {
  if (_progress->Status() != BackgroundUpdateStatus::Done)
    return Res::Get(IsUpdating() ? "Sync.Running" : "Sync.NotStarted");
  return Res::Get(endStatus() == Undefined ? QString("Sync.Unknown") : "Sync.End." + NameOf(endStatus()));
}

QString BackgroundUpdatableSourceViewModel::LoadingDetails() const {
  if (IsUpdating() || endStatus() == Error) return _progress->Details();
  return endStatus() == Warn ? Res::Get("Sync.MissingFiles") : QString();
}

QString BackgroundUpdatableSourceViewModel::BackgroundUpdateStatusGlyph() const {
  switch (endStatus()) {
    case Success:
      return "check_circle";
    case Warn:
      return "warning";
    case Error:
      return "error";
    case Undefined:
      break;
  }
  return IsUpdating() ? "sync" : "cloud";
}

RelayCommand* BackgroundUpdatableSourceViewModel::makeRefreshCommand() {
  const auto update = [this]() -> Task<> {
    const Subscription waiting = Framework::UserAction::Begin();
    const bool isWhole = _progress->Status() == BackgroundUpdateStatus::Done && endStatus() != Error;
    const auto mode = isWhole ? SourceCacheUpdateMode::FullUpdate : SourceCacheUpdateMode::Auto;
    if (co_await _cloud->StartOrAttachBackgroundUpdateAsync(mode) != Error) co_await RefreshCoreAsync();
  };
  return GetCheckCommand("StartPage.Source.BackgroundUpdate", update, {.CanExecute = [this] { return !IsUpdating(); }});
}

void BackgroundUpdatableSourceViewModel::OnSelectedChanged() {
  _refreshTimer.Stop();
  _following.Reset();
  if (!IsSelected()) return;
  _following = _progress->Changed.Subscribe([this] { onProgressChanged(); });
  Safe::Forget(updateBackgroundUpdateInfoAsync());
  onProgressChanged();
}

/// A running update reports far more often than anybody can read.
void BackgroundUpdatableSourceViewModel::onProgressChanged() {
  if (IsUpdating() && _refreshTimer.IsRunning()) return;
  if (IsUpdating()) {
    _refreshTimer.StartRepeating(500ms, [this] { OnLoadingChanged(); });
  } else {
    _refreshTimer.Stop();
    Safe::Forget(updateBackgroundUpdateInfoAsync());
  }
  OnLoadingChanged();
}

Task<> BackgroundUpdatableSourceViewModel::updateBackgroundUpdateInfoAsync() {
  const auto self = SharedFrom(this);
  if (const auto date = co_await _cloud->GetLastBackgroundUpdateDateAsync())
    SetLastBackgroundUpdateDateLabel(Format("{0:g}", date->toLocalTime()));
}

}  // namespace Ivra::UI
