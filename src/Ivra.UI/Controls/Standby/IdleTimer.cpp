#include "Ivra.UI/Controls/Standby/IdleTimer.h"

#include <QCoreApplication>

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/IUIService.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"StandbyControl"};
constexpr double LongestIntervalInMinutes = 1e6;

/// What loops never ends: it counts until it has been seen once since the last input.
bool isMediaPlaying(Milliseconds untouched) {
  return std::ranges::any_of(ShownMedia(), [untouched](const auto& media) {
    if (!media->IsPlaying()) return false;
    const Milliseconds loop = media->LoopLength();
    return loop == 0ms || untouched < loop;
  });
}

}  // namespace

std::vector<std::shared_ptr<Sdk::IMediaView>> ShownMedia() {
  std::vector<std::shared_ptr<Sdk::IMediaView>> all;
  const auto project = Resolve<AppService>()->CurrentProject();
  if (!project) return all;
  WorkspaceItemInstances shown = project->AllWorkspaceInstances();
  if (const auto background = project->BackgroundItemInstance()) shown.push_back(background);
  for (const auto& instance : shown)
    if (const auto media = std::dynamic_pointer_cast<Sdk::IMediaView>(instance->ExtensionView())) all.push_back(media);
  return all;
}

bool IdleTimer::SetMinutes(double minutes) {
  const Milliseconds interval(minutes > 0 ? qRound64(std::min(minutes, LongestIntervalInMinutes) * 60'000) : 0);
  if (std::exchange(_interval, interval) == interval) return false;
  if (interval > 0ms) {
    QCoreApplication::instance()->installEventFilter(this);
    Restart();
  } else {
    QCoreApplication::instance()->removeEventFilter(this);
    _timer.Stop();
  }
  return true;
}

void IdleTimer::Restart() {
  _lastInput = Clock::Current().Elapsed();
  _timer.Start(_interval, [this] { onTicked(); });
}

bool IdleTimer::eventFilter(QObject* receiver, QEvent* event) {
  // The mouse also enters where nobody moves it: when a desktop's notice closes above it.
  if (!receiver->isWindowType() || !event->isInputEvent() || event->type() == QEvent::Enter) return false;
  _lastInput = Clock::Current().Elapsed();
  if (!_timer.IsRunning()) Restart();
  return false;
}

void IdleTimer::onTicked() {
  // Input only notes its time: ten fingers would restart a timer a thousand times a second.
  const Milliseconds untouched = Clock::Current().Elapsed() - _lastInput;
  if (const Milliseconds rest = _interval - untouched; rest > 0ms) return _timer.Start(rest, [this] { onTicked(); });

  if (isMediaPlaying(untouched)) {
    logger.Info("StandbyControl.AutoResetSessionTicked.MediaPlaying");
    _timer.Start(_interval, [this] { onTicked(); });
  } else if (Resolve<IUIService>()->HasOpenPopups() || Resolve<IDialogService>()->IsLoading()) {
    logger.Info("StandbyControl.StandbyTimerTicked.Popup");
    Restart();
    HeldUpByDialog.Raise();
  } else {
    Idle.Raise();
  }
}

}  // namespace Ivra::UI
