#include "Ivra.UI/Controls/Standby/StandbyViewModel.h"

#include <QCoreApplication>

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Sdk/Items/IMediaView.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"StandbyControl"};
constexpr double LongestIntervalInMinutes = 1e6;

bool isMediaPlaying() {
  const auto project = Resolve<AppService>()->CurrentProject();
  if (!project) return false;
  const auto plays = [](const std::shared_ptr<IWorkspaceItemInstance>& instance) {
    const auto media = instance ? std::dynamic_pointer_cast<Sdk::IMediaView>(instance->ExtensionView()) : nullptr;
    return media && media->IsPlaying();
  };
  return plays(project->BackgroundItemInstance()) || std::ranges::any_of(project->AllWorkspaceInstances(), plays);
}

bool isPress(QEvent::Type type) {
  return type == QEvent::TouchBegin || type == QEvent::MouseButtonPress || type == QEvent::TabletPress ||
         type == QEvent::KeyPress;
}

bool isMove(QEvent::Type type) {
  return type == QEvent::TouchUpdate || type == QEvent::MouseMove || type == QEvent::TabletMove ||
         type == QEvent::Wheel;
}

}  // namespace

StandbyViewModel::StandbyViewModel(std::function<WorkspaceItemInstances()> standbyInstances)
    : _standbyInstances(std::move(standbyInstances)) {}

void StandbyViewModel::SetStandbyAfterDuration(double minutes) {
  const Milliseconds interval(minutes > 0 ? qRound64(std::min(minutes, LongestIntervalInMinutes) * 60'000) : 0);
  if (!_standbyInstances || std::exchange(_interval, interval) == interval) return;
  hideStandby();
  if (interval > 0ms) {
    QCoreApplication::instance()->installEventFilter(this);
    setupStandbyTimer();
  } else {
    QCoreApplication::instance()->removeEventFilter(this);
    _timer.Stop();
  }
}

void StandbyViewModel::Cleanup() {
  SetStandbyAfterDuration(0);
  _standbyInstances = {};
}

// Waiting

bool StandbyViewModel::eventFilter(QObject* receiver, QEvent* event) {
  if (!receiver->isWindowType() || !(isPress(event->type()) || isMove(event->type()))) return false;
  _lastInput = Clock::Current().Elapsed();
  if (IsActive() && !isPress(event->type())) return false;
  if (!_timer.IsRunning()) setupStandbyTimer();
  if (!IsActive()) return false;

  hideStandby();
  Safe::Run("onStandbyReset", [this] { ResetRequested.Raise(); });
  return event->type() == QEvent::KeyPress;  // A pointer lands on the layer, which is still fading.
}

void StandbyViewModel::setupStandbyTimer() {
  _lastInput = Clock::Current().Elapsed();
  _timer.Start(_interval, [this] { onStandbyTimerTicked(); });
}

void StandbyViewModel::onStandbyTimerTicked() {
  // Input only notes its time: ten fingers would restart a timer a thousand times a second.
  if (const Milliseconds rest = _lastInput + _interval - Clock::Current().Elapsed(); rest > 0ms)
    return _timer.Start(rest, [this] { onStandbyTimerTicked(); });

  if (isMediaPlaying()) {
    logger.Info("StandbyControl.AutoResetSessionTicked.MediaPlaying");
    setupStandbyTimer();
  } else if (Resolve<IUIService>()->HasOpenPopups()) {
    logger.Info("StandbyControl.StandbyTimerTicked.Popup");
    setupStandbyTimer();
    HeldUp.Raise();
  } else if (_standbyInstances().empty()) {
    logger.Info("StandbyControl.StandbyTimerTicked, no items to show, resetting session");
    ResetRequested.Raise();
  } else {
    logger.Info("StandbyControl.StandbyTimerTicked, starting standby");
    _failuresInARow = 0;
    SetIsActive(true);
    loadStandbyItem();
  }
}

// Playing

void StandbyViewModel::loadStandbyItem() {
  clearStandbyItemHost();
  const WorkspaceItemInstances instances = _standbyInstances();
  if (_failuresInARow >= instances.size()) {
    hideStandby();
    ResetRequested.Raise();
    return;
  }

  // Each showing has an instance of its own, so that a film begins at its beginning.
  const auto& next = instances[_nextIndex++ % instances.size()];
  _current = WorkspaceItemInstance::Create(
      MakeShared<ItemInstance>(next->Item(), Core::UI::ItemInstanceSetup{.Id = next->Id()}));
  Safe::Forget(showAsync(_current));
}

Task<> StandbyViewModel::showAsync(std::shared_ptr<WorkspaceItemInstance> instance) {
  const auto self = SharedFrom(this);
  const std::exception_ptr failure = co_await FailureOf(instance->PrepareAsync());
  if (instance != _current) co_return;
  const bool isPrepared = !failure && instance->State() == ItemInstanceState::Prepared;
  const std::shared_ptr<QObject> view = isPrepared ? instance->GetOrCreateExtensionView() : nullptr;
  if (!view) co_return onItemEnded(true);

  if (auto* media = dynamic_cast<Sdk::IMediaView*>(view.get())) {
    media->DisableAnnotation();
    _followingCurrent += media->MediaEnded.Subscribe([this, media] { onItemEnded(media->HasFailed()); });
  }
  const auto measure = [this] { SetItemSize(_current->DesiredSize().value_or(QSizeF())); };
  _followingCurrent += instance->DesiredSizeChanged.Subscribe(measure);
  measure();
  SetItem({instance->View().Address.toString(), view});
}

void StandbyViewModel::onItemEnded(bool hasFailed) {
  if (hasFailed) logger.Warn("Cannot play the standby item " + _current->ToString());
  _failuresInARow = hasFailed ? _failuresInARow + 1 : 0;
  loadStandbyItem();
}

void StandbyViewModel::clearStandbyItemHost() {
  _followingCurrent.Clear();
  SetItem({});
  if (!_current) return;
  _current->Close();
  ReleaseLater(std::exchange(_current, {}));
}

void StandbyViewModel::hideStandby() {
  clearStandbyItemHost();
  SetIsActive(false);
}

}  // namespace Ivra::UI
