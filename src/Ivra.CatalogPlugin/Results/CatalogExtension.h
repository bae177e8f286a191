#pragma once
#include "Ivra.CatalogPlugin/Data/BuildCatalog.h"
#include "Ivra.CatalogPlugin/Data/ReadCsvCatalog.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::CatalogPlugin {

/// "catalog.resultTheme": what the results lie on. The default is dark.
enum class ElementTheme { Default, Light, Dark };
constexpr auto NamesOf(ElementTheme) {
  using enum ElementTheme;
  return EnumNames<ElementTheme>({{Default, "Default"}, {Light, "Light"}, {Dark, "Dark"}});
}

/// What all instances of one catalogue share: its products and its settings. The products come from its CSV file, else
/// from the universe's data, else they are all documents of the universe.
class CatalogExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;

  /// Null until it is prepared.
  const std::shared_ptr<const CatalogPlugin::Catalog>& Catalog() const { return _catalog; }
  const CatalogConfig& Config() const { return _config; }
  const Display& DisplayConfig() const { return _display; }
  DisplayType CatalogDisplayType() const { return DisplayTypeOf(_display); }
  /// Null where the product has no item, or that is gone.
  std::shared_ptr<Core::Item> ItemOf(const ItemProduct& product) const;

 private:
  Task<std::vector<NamedItem>> nameContentAsync();
  Task<CatalogContent> readContentAsync();
  Task<std::vector<ItemReference>> findDocumentsAsync();
  ItemReference refer(const std::shared_ptr<Core::Item>& item);
  NamedItem name(const std::shared_ptr<Core::Item>& item);
  ProductFolder folderOf(const std::shared_ptr<Core::Item>& folder);
  void chooseLook();

  std::shared_ptr<const CatalogPlugin::Catalog> _catalog;
  CatalogConfig _config;
  Display _display;
  std::vector<std::weak_ptr<Core::Item>> _items;  // By `ItemReference::Index`. One of them may be the catalogue itself.
};

}  // namespace Ivra::CatalogPlugin
