#pragma once
#include "Ivra.Sdk/Export/IExportableInstanceContainer.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

/// A folder "Bergen.productsheet": what the universe's data says of a product, beside the folder's documents. It leaves
/// as one PDF together with them.
class ProductSheetPlugin final : public Sdk::IItemExtensionPlugin,
                                 public Sdk::IExportableItemPlugin,
                                 public Sdk::IExportableInstanceContainer {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.ProductSheet.ProductSheetPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  QString GetInstanceExportExtension(const IItemInstance&) const override { return ".pdf"; }
  double GetInstanceAspectRatio(const InstancePage&) const override { return 1.75; }
  std::vector<std::shared_ptr<Core::Item>> GetExportableItems(const IItemInstance& instance) const override;
  /// Only the sheet itself.
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
};

}  // namespace Ivra::BasePlugin
