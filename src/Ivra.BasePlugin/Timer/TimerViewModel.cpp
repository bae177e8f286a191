#include "Ivra.BasePlugin/Timer/TimerViewModel.h"

#include <QScopedValueRollback>

#include "Ivra.BasePlugin/Timer/DurationText.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"TimerViewModel"};

// Instance data.
constexpr auto TypeKey = "timer.type";
constexpr auto DurationKey = "timer.duration";
constexpr auto RunKey = "timer.run";

/// Where a timer was when its project closed.
struct TimerRun {
  qint64 Ran = 0;
  /// When that was, by the clock on the wall. Empty for a timer that stood.
  std::optional<QDateTime> At;

  static void Fields(auto& field, auto& self) {
    field("Ran", self.Ran);
    field("At", self.At);
  }
};

}  // namespace

void TimerViewModel::OnInitialize() {
  _extension = Instance().Item()->Extension<TimerExtension>();
  _length = ParseDuration(Instance().Data().GetValue(DurationKey, ""), "hh:mm:ss").value_or(_extension->Duration());
  SetDuration(DurationText(_length));
  OnDataChanged(TypeKey, [this] { readType(); });
  readType();
  if (!Instance().RenderOnly()) goOn();
  if (_extension->Type() != TimerType::Timer) return;
  offerType(TimerType::Countdown, "Timer.TypeCountdown", TimerExtension::CountdownIcon);
  offerType(TimerType::Stopwatch, "Timer.TypeStopwatch", Glyphs::Stopwatch);
}

void TimerViewModel::OnCleanup() {
  pause();
  _alarm.reset();
}

void TimerViewModel::offerType(TimerType type, const char* label, const QString& icon) {
  Instance().EnsureAction(NameOf(type), [&](MenuAction& action) {
    action.SetLabel(Res::Get(label));
    action.SetIcon(icon);
    action.SetIsToggle(true);
    action.DefaultLocation = ActionLocation::Shortcut;
    const auto follow = [this, &action, type] { action.SetIsChecked(IsCountdown() == (type == TimerType::Countdown)); };
    action.Listening += RegisterPropertyChanged(&TimerViewModel::isCountdownChanged, follow);
    follow();
    action.OnAction([this, type] {
      logger.UIAction(NameOf(type));
      Instance().Data().ChangeValue(TypeKey, type);
    });
  });
}

void TimerViewModel::readType() {
  std::optional<TimerType> type = ParseEnum<TimerType>(Instance().Data().GetValue(TypeKey, ""));
  if (!type) {
    type = _extension->Type() == TimerType::Stopwatch ? TimerType::Stopwatch : TimerType::Countdown;
    if (!Instance().RenderOnly()) Instance().Data().ChangeValue(TypeKey, *type);
  }
  SetIsCountdown(type == TimerType::Countdown);
  reset();
}

void TimerViewModel::StoreRun() {
  if (State() == TimerState::Ticked || elapsed() == 0ms) return;
  const QScopedValueRollback isModified(Instance().Data().Modified);
  const auto now = _startedAt ? std::optional(Clock::Current().Now()) : std::nullopt;
  Instance().Data().SetValue(RunKey, TimerRun{elapsed().count(), now});
}

void TimerViewModel::goOn() {
  const auto run = Instance().Data().TryGetValue<TimerRun>(RunKey);
  if (!run) return;
  const QScopedValueRollback isModified(Instance().Data().Modified);
  Instance().Data().Remove(RunKey);
  _ran = Framework::Milliseconds(run->Ran);
  if (!run->At) return ShowTime();
  _ran += Framework::Milliseconds(std::max<qint64>(0, run->At->msecsTo(Clock::Current().Now())));
  play();
}

// Its time

Milliseconds TimerViewModel::elapsed() const {
  return _ran + (_startedAt ? Clock::Current().Elapsed() - *_startedAt : 0ms);
}

void TimerViewModel::ShowTime() {
  const Framework::Milliseconds shown = IsCountdown() ? std::max(0ms, _length - elapsed()) : elapsed();
  const auto digits = [](auto number) { return QString::number(number).rightJustified(2, '0'); };
  SetHours(digits(shown / 1h));
  SetMinutes(digits(shown / 1min % 60));
  SetSeconds(digits(shown / 1s % 60));
  SetMilliseconds(digits(shown.count() % 1000 / 10));
  SetEllapsedTime(static_cast<int>(std::min<qint64>(shown / 1s, INT_MAX)));
  SetHasEllapsedTime(elapsed() > 0ms);
  const Framework::Milliseconds whole = IsCountdown() ? std::max(1ms, _length) : 1min;
  SetProgress(static_cast<double>((IsCountdown() ? shown : shown % 1min).count()) / static_cast<double>(whole.count()));
}

void TimerViewModel::play() {
  if (IsCountdown() && !_alarm && _extension->Alarm()) _alarm.emplace(Media::CreateMediaPlayer(), _extension->Alarm());
  _startedAt = Clock::Current().Elapsed();
  if (IsCountdown()) waitForEnd();
  setState(TimerState::Running);
}

/// In steps: what a timer waits for comes later by the time that the computer has slept.
void TimerViewModel::waitForEnd() {
  _end.Start(std::clamp<Framework::Milliseconds>(_length - elapsed(), 0ms, 1s),
             [this] { elapsed() < _length ? waitForEnd() : end(); });
}

void TimerViewModel::pause() {
  _ran = elapsed();
  _startedAt.reset();
  _end.Stop();
}

void TimerViewModel::reset() {
  logger.Info("Resetting timer...");
  pause();
  _ran = 0ms;
  setState(TimerState::Stopped);
}

void TimerViewModel::end() {
  pause();
  setState(TimerState::Ticked);
  Instance().Show(ItemInstanceShowSource{.Source = InitialStateSource::Session});
}

void TimerViewModel::setState(TimerState state) {
  if (_alarm) state == TimerState::Ticked ? _alarm->Ring() : _alarm->Silence();
  SetState(state);
  ShowTime();
}

// What people do

RelayCommand* TimerViewModel::PlayPauseCommand() {
  return GetCheckCommand("PlayPause", [this] {
    if (State() == TimerState::Ticked) return reset();
    if (State() != TimerState::Running) return play();
    pause();
    setState(TimerState::Stopped);
  });
}

RelayCommand* TimerViewModel::EditModeCommand() {
  return GetCheckCommand("Edit", [this] {
    if (State() == TimerState::Ticked) return reset();
    pause();
    setState(State() == TimerState::Stopped ? TimerState::Editing : TimerState::Stopped);
  });
}

RelayCommand* TimerViewModel::ResetCommand() {
  return GetCheckCommand("Reset", [this] { reset(); });
}

RelayCommand* TimerViewModel::EditDurationCommand() {
  return GetCheckCommand<int>("EditDuration", [this](int seconds) { editDuration(seconds); });
}

void TimerViewModel::editDuration(int seconds) {
  if (State() != TimerState::Editing) return;
  const int unit = std::abs(seconds) >= 3600 ? 3600 : std::abs(seconds) >= 60 ? 60 : 1;
  const int hours = static_cast<int>(_length / 1h);
  const int modulus = unit < 3600 ? 60 : hours < 24 ? 24 : hours + 2;  // Beyond a day they go on both ways.
  const int before = static_cast<int>(_length / std::chrono::seconds(unit) % modulus);
  const int after = ((before + seconds / unit) % modulus + modulus) % modulus;
  _length += std::chrono::seconds((after - before) * unit);
  _ran = 0ms;  // The next start begins with what is shown now.

  SetDuration(DurationText(_length));
  Instance().Instance()->SetName(Duration());
  Instance().Data().ChangeValue(DurationKey, Duration());
  ShowTime();
}

}  // namespace Ivra::BasePlugin
