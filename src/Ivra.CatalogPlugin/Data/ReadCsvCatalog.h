#pragma once
#include "Ivra.CatalogPlugin/Data/Catalog.h"
#include "Ivra.CatalogPlugin/Data/FindItems.h"

namespace Ivra::CatalogPlugin {

/// The catalogue that a CSV file describes. Its first line has the columns' types, the second their labels, and each
/// further one an item and its values. ";" separates, and there are no quotation marks: 27" is a value.
/// `fileName` is for the failure of a text that holds no catalogue.
std::shared_ptr<const Catalog> ReadCsvCatalog(const QString& text, const QString& fileName,
                                              std::span<const NamedItem> items);

}  // namespace Ivra::CatalogPlugin
