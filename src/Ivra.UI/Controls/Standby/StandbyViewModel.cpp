#include "Ivra.UI/Controls/Standby/StandbyViewModel.h"

#include <QCoreApplication>

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"StandbyControl"};

bool isPress(QEvent::Type type) {
  return type == QEvent::TouchBegin || type == QEvent::MouseButtonPress || type == QEvent::TabletPress ||
         type == QEvent::KeyPress;
}

}  // namespace

StandbyViewModel::StandbyViewModel(std::function<WorkspaceItemInstances()> standbyInstances)
    : _standbyInstances(std::move(standbyInstances)) {}

void StandbyViewModel::SetStandbyAfterDuration(double minutes) {
  if (_standbyInstances && _idleTimer.SetMinutes(minutes)) hideStandby();
}

void StandbyViewModel::Cleanup() {
  SetStandbyAfterDuration(0);
  _standbyInstances = {};
}

void StandbyViewModel::onIdle() {
  if (IsActive()) return;
  if (_standbyInstances().empty()) {
    logger.Info("StandbyControl.StandbyTimerTicked, no items to show, resetting session");
    ResetRequested.Raise();
  } else {
    logger.Info("StandbyControl.StandbyTimerTicked, starting standby");
    _failuresInARow = 0;
    SetIsActive(true);
    QCoreApplication::instance()->installEventFilter(this);
    // All else would be heard below the standby's films. Nobody's work lies in a kiosk.
    for (const auto& media : ShownMedia()) media->Pause();
    if (Resolve<ISettings>()->Get(Settings::Kiosk)) Resolve<AppService>()->ClearWorkspace();
    loadStandbyItem();
  }
}

bool StandbyViewModel::eventFilter(QObject* receiver, QEvent* event) {
  if (!receiver->isWindowType() || !isPress(event->type())) return false;
  _idleTimer.Restart();
  hideStandby();
  Safe::Run("onStandbyReset", [this] { ResetRequested.Raise(); });
  return event->type() == QEvent::KeyPress;  // A pointer lands on the layer, which is still fading.
}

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
  QCoreApplication::instance()->removeEventFilter(this);
  clearStandbyItemHost();
  SetIsActive(false);
}

}  // namespace Ivra::UI
