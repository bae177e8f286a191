#include "Ivra.Sdk/Export/InstanceExportException.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::Sdk {

Task<> BlameAsync(std::shared_ptr<IItemInstance> instance, Task<> step) {
  const std::exception_ptr failure = co_await FailureOf(std::move(step));
  if (!failure) co_return;
  if (IsCancellation(failure) || Framework::Is<DiskFullException>(failure)) std::rethrow_exception(failure);
  throw InstanceExportException(instance, failure);
}

}  // namespace Ivra::Sdk
