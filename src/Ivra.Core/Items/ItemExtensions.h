#pragma once
#include "Ivra.Core/Items/Item.h"

namespace Ivra::Sdk {
class IItemInstance;
}

namespace Ivra::Core {

/// The item that all others of its tree lie in: the universe's, or itself.
inline std::shared_ptr<Item> RootOf(std::shared_ptr<Item> item) {
  while (const auto parent = item->Parent()) item = parent;
  return item;
}

/// All that `contentOf` leads to from the item, each after its own descendants.
Item::List AllItems(const Item& item, const std::function<Item::List(const Item&)>& contentOf);

/// What data and settings may call it, in the order in which that counts: its file's name without the extension, the
/// name that is shown, and the one that was shown before the universe editor has numbered "2025 Prices".
QStringList NamesOf(const Item& item);

/// Whether a file or folder of that name steers the universe, and has no tile: it begins with "_". So do the photos
/// that a camera takes in Adobe RGB, as "_MG_0417.JPG", which are content.
bool IsSteering(const QString& fileName);

/// Whether its file or folder has that name, in any letter case.
bool IsBackground(const Item& item, const QString& name = "_background");
/// Also true for the backgrounds made for one aspect ratio.
bool HasBackgroundName(const Item& item);

/// Why an item cannot be shown, for its card. Of a file that is gone a disk would name the path, and not what helps.
QString ReasonOf(const std::exception_ptr& failure);

/// Whether it is marked as "disableExport". `CanExport` is also false for all that has no file of its own.
bool IsExportDisabled(const Item& item);

// An item names its online copy, or the key of the instance data in which that address is kept.

std::optional<QString> GetPublicWebUrlDataKey(const Item& item);
bool HasPublicWebUrlDataKey(const Item& item);
bool HasPublicWebUrl(const Item& item);
std::optional<QUrl> TryGetPublicWebUrlData(const Item& item, const MetadataContainer* instanceData);
/// The address that the instance's data gives its item, or else the project's.
std::optional<QUrl> FindPublicWebUrl(const Sdk::IItemInstance& instance);

}  // namespace Ivra::Core
