#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::DynamicsCrmPlugin {

/// A folder "Customer.crmsearch": finds a record in the CRM and attaches it to the project.
class CrmSearchPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.DynamicsCrmPlugin.CrmSearch.CrmSearchPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::DynamicsCrmPlugin
