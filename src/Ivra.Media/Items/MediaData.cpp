#include "Ivra.Media/Items/MediaData.h"

#include <QScopedValueRollback>
#include <QTime>

#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::Media {
namespace {

constexpr char positionKey[] = "video.position";

}  // namespace

std::optional<Milliseconds> ReadPosition(const MetadataContainer& pageData) {
  const QTime time = QTime::fromString(pageData.GetValue(positionKey, ""), Qt::ISODateWithMs);
  return time.isValid() ? std::optional(Milliseconds(time.msecsSinceStartOfDay())) : std::nullopt;
}

void WritePosition(MetadataContainer& pageData, Milliseconds position) {
  const QScopedValueRollback isModified(pageData.Modified);  // It only matters beside ink, which is a change itself.
  const auto sinceMidnight = static_cast<int>(std::clamp<Milliseconds>(position, 0ms, 24h - 1ms).count());
  pageData.SetValue(positionKey, QTime::fromMSecsSinceStartOfDay(sinceMidnight).toString(u"HH:mm:ss.zzz") + "0000");
}

}  // namespace Ivra::Media
