#pragma once
#include <QString>

#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Framework {

/// Runs what a user asked for, and tells the user when it fails.
class ITaskService {
 public:
  virtual ~ITaskService() = default;

  /// Logs the failure and, unless `silent`, shows it. Ends when the dialog has been closed.
  virtual Task<> OnExceptionAsync(std::exception_ptr failure, bool silent, QString context) = 0;
};

}  // namespace Ivra::Framework
