#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::CatalogPlugin {

/// A catalogue: a folder "Homes.search", "Homes.apartments" or "Homes.filters".
class CatalogFiltersPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Catalog.CatalogFiltersPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::CatalogPlugin
