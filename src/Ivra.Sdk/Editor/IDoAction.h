#pragma once
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"

namespace Ivra::Sdk {

/// One change to a universe that is being edited. It happens wholly, or not at all and with a failure.
class IDoAction {
 public:
  virtual ~IDoAction() = default;

  /// Called once. It waits for the changes that were asked for before it.
  /// A long copy reports its progress, and stops with the token.
  virtual Task<> DoAsync(ItemProgressInfo progress = {}) = 0;
};

/// One that is over in a moment, and cannot be undone.
class AsyncRelayDoAction final : public IDoAction {
 public:
  explicit AsyncRelayDoAction(std::function<Task<>()> perform) : _perform(std::move(perform)) {}
  Task<> DoAsync(ItemProgressInfo) override { return InvokeAsync(_perform); }

 private:
  std::function<Task<>()> _perform;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::AsyncRelayDoAction, Sdk::IDoAction;
}
