#pragma once
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Json/EnumNames.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::Framework {
class IIvraFile;
}

namespace Ivra::BasePlugin {

/// `Timer` is only the kind of an item: its instances are one of the others, and can be switched.
enum class TimerType { Timer, Countdown, Stopwatch };
constexpr auto NamesOf(TimerType) {
  using enum TimerType;
  return EnumNames<TimerType>({{Timer, "Timer"}, {Countdown, "Countdown"}, {Stopwatch, "Stopwatch"}});
}

class TimerExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  QString ExtensionIcon() const override;

  /// Path data of an hourglass.
  static const QString CountdownIcon;

  /// As the folder's name says.
  TimerType Type() const;
  // Once the item is prepared.
  Milliseconds Duration() const { return _duration; }
  /// Null for a silent timer.
  const std::shared_ptr<Framework::IIvraFile>& Alarm() const { return _alarm; }

 private:
  Milliseconds _duration = 1min;
  std::shared_ptr<Framework::IIvraFile> _alarm;
};

/// A folder "Break 5min.countdown", "Race.stopwatch", or "Clock.timer" for either.
class TimerPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Timer.TimerPlugin";
  /// The side file that rings in place of the program's own sound.
  static constexpr auto AlarmName = "alarm";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::BasePlugin
