#include "Ivra.Media/Items/MediaData.h"

#include <QScopedValueRollback>
#include <QTime>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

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

std::optional<Milliseconds> StoredPosition(const IWorkspaceItemInstance& instance) {
  const auto page = instance.Instance()->FindPage(instance.CurrentPageId());
  return page ? ReadPosition(page->Data()) : std::nullopt;
}

void StorePosition(IWorkspaceItemInstance& instance, Milliseconds position) {
  if (position != StoredPosition(instance)) WritePosition(instance.CurrentPage()->Data(), position);
}

}  // namespace Ivra::Media
