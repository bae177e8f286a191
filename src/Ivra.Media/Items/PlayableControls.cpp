#include "Ivra.Media/Items/PlayableControls.h"

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"

namespace Ivra::Media {
namespace {

bool isStandby(const Item& item) {
  const auto& resource = item.Resource();
  return resource && (resource->IsNamed(u"_standby") ||
                      resource->StoreDirectoryName().Name().endsWith(u"_standby", Qt::CaseInsensitive));
}

/// "01:30;00:45", or "1:15:30" as the time line shows it. What is no such time is left out.
std::vector<Milliseconds> readPausePoints(QString text) {
  std::vector<Milliseconds> points;
  for (const QString& part : text.replace(u',', u';').split(u';'))
    for (const auto* format : {u"mm:ss", u"h:mm:ss"})
      if (const QTime time = QTime::fromString(part.trimmed(), format); time.isValid())
        points.emplace_back(time.msecsSinceStartOfDay());
  std::ranges::sort(points);
  return points;
}

QColor readColor(const QString& text) {
  if (const std::optional<QColor> color = ColorHelper::Parse(text)) return *color;
  return QColor::isValidColorName(text) ? QColor::fromString(text) : QColor(Qt::black);
}

}  // namespace

PlayableControls PlayableControls::Of(const Item& item) {
  const MetadataContainer& metadata = item.Metadata();
  const auto delay = [&](const QString& key) {
    constexpr double longestInSeconds = 1e6;
    const double seconds = metadata.GetValue(key, 0.0);
    return Milliseconds(seconds > 0 ? qRound(std::min(seconds, longestInSeconds) * 1000) : 0);
  };
  const bool isBackground = Core::IsBackground(item);
  const bool isScenery = isBackground || isStandby(item);
  const bool noPause = metadata.GetValue("video.timestamps.noPause", isBackground);
  return {
      .AddActions = !isScenery,
      .AlwaysHideControls =
          metadata.GetValue("video.controls.hide", isScenery) || metadata.GetValue("table.hideCommands", false),
      .AlwaysShowControls = metadata.GetValue("video.controls.alwaysvisible", false),
      .IsLoopingEnabled = metadata.GetValue("video.loop", isBackground),
      .AutoPlay = metadata.GetValue("video.autoplay", true),
      .AutoPlayDelay = delay("video.autoplay.delay"),
      .AutoClose = metadata.GetValue("video.autoclose", false),
      .AutoCloseDelay = delay("video.autoclose.delay"),
      .AutoRewind = metadata.GetValue("video.rewind", false),
      .Mute = metadata.GetValue("video.mute", false),
      .PauseAt = readPausePoints(noPause ? QString() : metadata.GetValue("video.timestamps.pauseat", "")),
      .NoPause = noPause,
      .NoHints = metadata.GetValue("video.timestamps.noHints", false),
      .FieldOfView = metadata.GetValue("video.fov", PlayableControls().FieldOfView),
      .BackgroundColor = readColor(metadata.GetValue("video.backgroundColor", "")),
  };
}

}  // namespace Ivra::Media
