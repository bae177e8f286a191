#pragma once
#include "Ivra.CatalogPlugin/Data/Catalog.h"
#include "Ivra.CatalogPlugin/Data/FindItems.h"

// Catalogues that need no file of their own. All of this runs on the pool, from snapshots.
namespace Ivra::CatalogPlugin {

/// An item that products are looked for in, with those in which the products below it are looked for.
struct ProductItem {
  NamedItem Item;
  std::vector<NamedItem> ChildItems;
};

/// One folder of the catalogue and those in it, for `DataSource::FolderTreeKey`.
struct ProductFolder {
  ItemReference Item;
  std::vector<ProductFolder> Folders;
};

/// What `BuildCatalog` reads.
struct CatalogContent {
  CatalogConfig Config;
  /// The data of the whole universe.
  JsonObject Data;
  std::vector<ProductItem> Items;
  /// The catalogue's own folder.
  ProductFolder Folder;
  JsonObject InstanceData;
  JsonObject ChildrenInstanceData;
};

/// The catalogue of the products in the universe's data that have an item.
std::shared_ptr<const Catalog> BuildCatalog(const CatalogContent& content);

/// The catalogue of all these documents, which are looked for by their names.
std::shared_ptr<const Catalog> BuildUniverseCatalog(const std::vector<ItemReference>& documents);

}  // namespace Ivra::CatalogPlugin
