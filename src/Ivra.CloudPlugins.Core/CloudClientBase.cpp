#include "Ivra.CloudPlugins.Core/CloudClientBase.h"

namespace Ivra::Cloud::Core {

void CloudClientBase::LogFailure(const std::exception_ptr& failure, const QString& description,
                                 QString callerName) const {
  _logger.Warn("Failed " + callerName.remove("Async") + " - " + description, failure);
}

}  // namespace Ivra::Cloud::Core
