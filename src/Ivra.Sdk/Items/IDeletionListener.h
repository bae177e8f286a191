#pragma once
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Sdk {

/// For an item's extension that has to know when somebody deletes an instance of the item from the history.
class IDeletionListener {
 public:
  virtual ~IDeletionListener() = default;

  /// Called before the instance is closed for good.
  virtual void OnDeleted(const IItemInstance& instance) = 0;
};

}  // namespace Ivra::Sdk
