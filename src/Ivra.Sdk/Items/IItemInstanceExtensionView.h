#pragma once
#include <memory>

namespace Ivra::Sdk {

class IWorkspaceItemInstance;

/// The view-model behind a kind's view on the board. One is made each time an instance is shown.
class IItemInstanceExtensionView {
 public:
  virtual ~IItemInstanceExtensionView() = default;

  /// Called once, before the view is made. The instance's item is prepared by then.
  virtual void Initialize(const std::shared_ptr<IWorkspaceItemInstance>& instance) = 0;

  /// Called when the view goes: stop what runs, and clear what this view-model has left in the instance.
  virtual void Cleanup() {}
};

}  // namespace Ivra::Sdk
