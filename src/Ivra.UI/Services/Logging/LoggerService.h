#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.Platform/Storage/FilePath.h"
#include "Ivra.UI/Services/Logging/LogEntry.h"

namespace Ivra::UI {

class InMemoryEventSink;
class RollingFile;

/// Where all loggers write: to the day's file in the cache's folder "logs", and to the log viewer's list.
class LoggerService final : public Framework::ILoggerFactory {
 public:
  LoggerService();

  std::shared_ptr<Framework::ILogger> GetLogger(const QString& name) override;

  const ObservableCollection<LogEntry>& LastLogs() const;

  /// The newest file, with all in it that was logged before the call. Empty where there is none.
  Task<std::optional<FilePath>> GetLastLogFileAsync() const;

 private:
  const std::shared_ptr<RollingFile> _file;
  const std::shared_ptr<InMemoryEventSink> _memory;
};

}  // namespace Ivra::UI
