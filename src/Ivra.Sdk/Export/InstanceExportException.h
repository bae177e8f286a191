#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Sdk {

/// One instance could not be exported, and nothing leaves without it. Its message says why, and leaves the instance's
/// name to whoever shows it. The share dialog then offers to go on without that instance.
class InstanceExportException final : public Exception {
 public:
  InstanceExportException(std::weak_ptr<IItemInstance> instance, const std::exception_ptr& why)
      : Exception(MessageOf(why)), Instance(std::move(instance)) {}

  std::weak_ptr<IItemInstance> Instance;
};

/// Awaits a step of the instance's export, and fails with an `InstanceExportException` where the step fails. What is no
/// fault of the instance passes as it is: that somebody has cancelled, or that the disk is full.
Task<> BlameAsync(std::shared_ptr<IItemInstance> instance, Task<> step);

}  // namespace Ivra::Sdk
