#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::DynamicsCrmPlugin {

/// A folder "Visitor.dynamicscrm": a form for the contact whom the export writes into the CRM.
class CrmContactFormPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.DynamicsCrmPlugin.CrmContactFormPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::DynamicsCrmPlugin
