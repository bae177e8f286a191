#pragma once
#include "Ivra.CloudPlugins.Core.MS/Graph/GraphResources.h"
#include "Ivra.CloudPlugins.Core/Store/CloudItem.h"

/// From the service's answers to the records of the local copy. Works on any thread: the whole feed of a drive belongs
/// on the pool.
namespace Ivra::Cloud::Core::MS {

CloudItem ToData(const DriveItem& item, const QString& containerId);
/// Fails for a drive whose root is not known.
CloudContainer ToData(const Drive& drive, const QString& rootItemId = {});
CloudItemDelta ToDelta(const DriveItem& item, const QString& containerId);

/// A feed as changes of the local copy. The place where the next feed begins is among them, as metadata of the root
/// item: `root` is its record, for a feed that does not bring it.
std::vector<CloudItemDelta> ToData(const DriveItemDeltaPage& page, const QString& containerId,
                                   const QString& rootItemId, const std::optional<CloudItem>& root = {});

/// The token of a page's delta link. Empty where there is no link; fails for a link without one.
QString GetDeltaToken(const DriveItemDeltaPage& page);
void SetDeltaToken(CloudItem& item, const QString& token);
/// Empty where the record has none.
QString GetDeltaToken(const CloudItem& item);

}  // namespace Ivra::Cloud::Core::MS
