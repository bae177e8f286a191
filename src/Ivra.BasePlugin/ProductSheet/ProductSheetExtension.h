#pragma once
#include "Ivra.BasePlugin/ProductSheet/ProductSheet.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::BasePlugin {

/// Shows a product of the universe's data. The texts are read once, at the first request.
class ProductSheetExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  Task<std::shared_ptr<Core::ImageInfo>> GetPreviewAsync() override;

  const ProductSheetConfig& Config();
  const ProductSheet& Sheet();
  /// An instance may have a configuration of its own, which holds for it alone.
  ProductSheet SheetOf(const IItemInstance& instance);

 private:
  std::vector<ProductSheetInfo> infosFromMetadata() const;

  std::optional<ProductSheetConfig> _config;
  std::optional<ProductSheet> _sheet;
};

}  // namespace Ivra::BasePlugin
