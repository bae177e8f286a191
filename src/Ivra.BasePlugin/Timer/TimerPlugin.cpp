#include "Ivra.BasePlugin/Timer/TimerPlugin.h"

#include <QRegularExpression>

#include "Ivra.BasePlugin/Timer/DurationText.h"
#include "Ivra.BasePlugin/Timer/TimerViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::BasePlugin {
namespace {

/// "Break" for "01 Break". "90 seconds" is a duration.
QString withoutOrder(QString name) {
  static const QRegularExpression order(
      R"(^[0-9]+[\s._-]+(?=\pL)(?!(h|heures?|hours?|m|min|minutes?|s|sec|secondes?|seconds?)\b))",
      QRegularExpression::CaseInsensitiveOption);
  return name.remove(order);
}

/// Whether a name says a duration, and nothing else: "2s", "1h 30m".
bool isDuration(const QString& name) {
  static const QRegularExpression whole(
      R"(^([0-9]++\s*+(h|heures?|hours?|m|min|minutes?|s|sec|secondes?|seconds?)?[\s._-]*+)+$)",
      QRegularExpression::CaseInsensitiveOption);
  return whole.match(name).hasMatch();
}

}  // namespace

void TimerPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Timer";
  kind.Preview = "qrc:/Ivra/BasePlugin/Assets/img/TimerPreview.svg";
  kind.CanBeATemplate = true;
  kind.AddIdentifier(ResourceStoreType::Directory,
                     {"countdown", "minuteur", "stopwatch", "chrono", "timer", "horloge"});
  kind.SetExtension<TimerExtension, TimerViewModel>("qrc:/Ivra/BasePlugin/Timer/TimerView.qml");
  kind.RegisterStoreMetadata(AlarmName, ResourceStoreType::File, {"alarm.wav", "alarm.mp3"});
}

void TimerExtension::Setup(Item& item) {
  item.CanAnnotate = false;
  item.CanBePinned = false;
  item.CanBeTaped = false;
  item.CanCapture = false;
  item.CanDuplicate = false;
  item.CanExportAsFile = false;
  item.CanHostPinnedItems = false;
  item.CanHostStickedItems = false;
  item.CanHostTapedItems = false;
  item.CanBelongToSelection = false;
  item.SetCanStick(false);
  item.CanWrite = false;
  item.LightButtonChrome = true;
  item.NoButtonChrome = true;
  item.InitialAspectRatio = 1.775;
  item.DesiredSize = QSizeF(426, 240);

  // A number at its beginning is taken for the item's place among others, which leaves "s" of "2s".
  const QString name = item.Resource() ? item.Resource()->StoreName : QString();
  if (Type() != TimerType::Stopwatch && isDuration(name))
    item.Metadata().AddInitialValue(Core::DefaultMetadata::Name, DurationText(*ParseDuration(name)));
}

TimerType TimerExtension::Type() const {
  const auto resource = shared_from_this()->Resource();
  const QString extension = resource ? resource->StoreExtension.toLower() : QString();
  const auto isOne = [&](auto... words) { return (extension.endsWith(QLatin1String(words)) || ...); };
  if (isOne("countdown", "minuteur")) return TimerType::Countdown;
  return isOne("stopwatch", "chrono") ? TimerType::Stopwatch : TimerType::Timer;
}

Task<> TimerExtension::PrepareAsync(ItemProgressInfo) {
  Item& item = GetItem();
  const auto& metadata = item.Metadata();
  if (!metadata.GetValue("timer.silent", false)) {
    const auto own = metadata.GetFileResource(TimerPlugin::AlarmName);
    _alarm = own ? own->File() : FileAt(FilePath(":/Ivra/BasePlugin/Assets/wav/TimerAlarm.wav"));
  }

  QString text = metadata.GetValue("timer.duration", "");
  if (const QString format = metadata.GetValue("timer.format", ""); !text.isEmpty() && !format.isEmpty()) {
    if (const auto exact = ParseDuration(text, format)) {
      _duration = *exact;
      return CompletedTask();
    }
    text.clear();
  }
  const bool isNamedByIt = text.isEmpty();
  if (isNamedByIt && item.Resource()) text = withoutOrder(item.Resource()->StoreName);
  if (const auto duration = ParseDuration(text)) {
    _duration = *duration;
    if (isNamedByIt && Type() != TimerType::Stopwatch && metadata.GetValue(Core::DefaultMetadata::Name, "").isEmpty())
      item.SetName(DurationText(_duration));
  }
  return CompletedTask();
}

const QString TimerExtension::CountdownIcon =
    "M6 2 L18 2 L18 8 L14 12 L18 16 L18 22 L6 22 L6 16 L10 12 L6 8 Z "
    "M8 4 L8 7.2 L12 11.2 L16 7.2 L16 4 Z M12 12.8 L8 16.8 L8 20 L16 20 L16 16.8 Z M9.5 18.8 L12 16.4 L14.5 18.8 Z";

QString TimerExtension::ExtensionIcon() const {
  const TimerType type = Type();
  return type == TimerType::Countdown   ? CountdownIcon
         : type == TimerType::Stopwatch ? Glyphs::Stopwatch
                                        : Glyphs::Timer;
}

}  // namespace Ivra::BasePlugin
