#pragma once
#include <span>

#include "Ivra.CatalogPlugin/Data/ItemProduct.h"

namespace Ivra::CatalogPlugin {

/// An item that rows and data may name: by its file's name, by that without its extension, or as it is shown.
struct NamedItem {
  ItemReference Item;
  QString StoreName;       // "12 - Sea view"
  QString StoreExtension;  // ".pdf"; empty for most folders.
};

/// The place in `items` of each item that one of the written names stands for, by that name. Exact names come first,
/// and then those that the universe editor has numbered since.
QHash<QString, size_t> FindItems(std::span<const NamedItem> items, const QStringList& written);

}  // namespace Ivra::CatalogPlugin
