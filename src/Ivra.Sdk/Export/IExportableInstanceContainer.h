#pragma once
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Sdk {

/// An item plug-in may also be this: each of its instances leaves as a PDF of its own, followed by the items that it
/// leads to.
class IExportableInstanceContainer {
 public:
  virtual ~IExportableInstanceContainer() = default;

  virtual std::vector<std::shared_ptr<Core::Item>> GetExportableItems(const IItemInstance& instance) const = 0;
};

}  // namespace Ivra::Sdk
