#pragma once
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::Core {

/// For items that have nothing to show: a small card that takes part in nothing.
class EmptyItemExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Item& item) override;
};

/// The kind of the files that no plug-in recognises.
const std::shared_ptr<const Sdk::ItemExtensionInfo>& UnknownItemKind();

/// The kind of the roots of imported and captured items.
const std::shared_ptr<const Sdk::ItemExtensionInfo>& LiveItemKind();

}  // namespace Ivra::Core
