#pragma once
#include <QStringList>
#include <memory>

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Testing {

/// Takes all log lines for as long as it lives.
class LogRecorder {
 public:
  LogRecorder();
  LogRecorder(const LogRecorder&) = delete;
  ~LogRecorder();

  /// Each as "Error Safe > the message", followed by " (its failure's message)" where it has one.
  QStringList Lines(Framework::LogEntryLevel least = Framework::LogEntryLevel::Debug) const;

  /// The lines at Warn and above.
  QStringList Troubles() const { return Lines(Framework::LogEntryLevel::Warn); }

  bool Contains(const QString& part) const { return !Lines().filter(part).isEmpty(); }

 private:
  class Factory;
  std::shared_ptr<Factory> _factory;
  std::shared_ptr<Framework::ILoggerFactory> _previous;
};

}  // namespace Ivra::Testing
