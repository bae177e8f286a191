#pragma once
#include <QDateTime>

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::UI {

struct LogEntry {
  Framework::LogEntryLevel Level;
  QString Context;  ///< The logger's name.
  QString Text;

  bool operator==(const LogEntry&) const = default;

  /// "[Info] Setup > Activate shell"
  QString ToString() const;
  /// "2024-01-31 14:05:09 +01:00 [INF] Setup > Activate shell", and below it the failure. Ends with a line break.
  QString ToFileText(const QDateTime& time, const std::exception_ptr& failure = {}) const;
};

}  // namespace Ivra::UI
