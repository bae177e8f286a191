#pragma once
#include "Ivra.BasePlugin/Timer/Alarm.h"
#include "Ivra.BasePlugin/Timer/TimerPlugin.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Sdk/Items/IOngoing.h"

namespace Ivra::BasePlugin {

/// A countdown or a stopwatch. What it shows is only brought up to date by the view's frames; the end of a countdown
/// comes by itself.
class TimerViewModel : public Ivra::Common::ItemViewModelBase, public Sdk::IOngoing {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")

 public:
  enum class TimerState { Stopped, Running, Editing, Ticked };
  Q_ENUM(TimerState)

 private:
  IVRA_READONLY_PROPERTY(Ivra::BasePlugin::TimerViewModel::TimerState, State, state, TimerState::Stopped)
  IVRA_READONLY_PROPERTY(bool, IsCountdown, isCountdown, true)

  // The time that is left, or that has run: two digits each, but for more than 99 hours. `Milliseconds` has hundredths
  // of a second.
  IVRA_READONLY_PROPERTY(QString, Hours, hours)
  IVRA_READONLY_PROPERTY(QString, Minutes, minutes)
  IVRA_READONLY_PROPERTY(QString, Seconds, seconds)
  IVRA_READONLY_PROPERTY(QString, Milliseconds, milliseconds)
  /// The same in whole seconds.
  IVRA_READONLY_PROPERTY(int, EllapsedTime, ellapsedTime, 0)
  IVRA_READONLY_PROPERTY(bool, HasEllapsedTime, hasEllapsedTime, false)
  /// The share of a countdown that is left. A stopwatch fills it once a minute.
  IVRA_READONLY_PROPERTY(double, Progress, progress, 0)
  /// What a countdown begins with: "00:05:00".
  IVRA_READONLY_PROPERTY(QString, Duration, duration)

  IVRA_COMMAND(PlayPauseCommand, playPauseCommand)
  IVRA_COMMAND(EditModeCommand, editModeCommand)
  IVRA_COMMAND(ResetCommand, resetCommand)
  /// Adds its parameter to the duration: so many seconds, minutes (x 60) or hours (x 3600). Each part goes round by
  /// itself, and leaves the others alone.
  IVRA_COMMAND(EditDurationCommand, editDurationCommand)

 public:
  /// Called for each frame while it runs.
  Q_INVOKABLE void ShowTime();
  void StoreRun() override;

 private:
  void OnInitialize() override;
  void OnCleanup() override;
  void offerType(TimerType type, const char* label, const QString& icon);
  void readType();
  void goOn();
  void play();
  void pause();
  void reset();
  void waitForEnd();
  void end();
  void setState(TimerState state);
  void editDuration(int seconds);
  Framework::Milliseconds elapsed() const;

  std::shared_ptr<TimerExtension> _extension;
  Framework::Milliseconds _length{0};  // Of a countdown.
  Framework::Milliseconds _ran{0};     // Until the last pause.
  std::optional<Framework::Milliseconds> _startedAt;
  Framework::Timer _end;
  std::optional<Alarm> _alarm;
};

}  // namespace Ivra::BasePlugin
