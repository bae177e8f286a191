#include "Ivra.UI/Services/Logging/LoggerService.h"

#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.UI/Services/Logging/InMemoryEventSink.h"
#include "Ivra.UI/Services/Logging/RollingFile.h"

namespace Ivra::UI {
namespace {

class NamedLogger final : public Framework::ILogger {
 public:
  NamedLogger(QString name, std::shared_ptr<RollingFile> file, std::shared_ptr<InMemoryEventSink> memory)
      : _name(std::move(name)), _file(std::move(file)), _memory(std::move(memory)) {}

  /// A message is a template without values: doubled braces appear single.
  void Write(Framework::LogEntryLevel level, const QString& message, const std::exception_ptr& failure) override {
    LogEntry entry{level, _name.isEmpty() ? "No context" : _name,
                   QString(message).replace("{{", "{").replace("}}", "}")};
    const QDateTime now = QDateTime::currentDateTime();
    _file->Append(now.date(), entry.ToFileText(now, failure).toUtf8());
    _memory->Emit(std::move(entry));
  }

 private:
  QString _name;
  std::shared_ptr<RollingFile> _file;
  std::shared_ptr<InMemoryEventSink> _memory;
};

}  // namespace

LoggerService::LoggerService()
    : _file(std::make_shared<RollingFile>(ApplicationData::LocalCacheFolder() / "logs/kova.log")),
      _memory(std::make_shared<InMemoryEventSink>()) {}

std::shared_ptr<Framework::ILogger> LoggerService::GetLogger(const QString& name) {
  return std::make_shared<NamedLogger>(name, _file, _memory);
}

const ObservableCollection<LogEntry>& LoggerService::LastLogs() const { return _memory->Entries(); }

Task<std::optional<FilePath>> LoggerService::GetLastLogFileAsync() const {
  return RunInBackground([file = _file] {
    const std::vector<FilePath> files = file->Files();
    return files.empty() ? std::nullopt : std::optional(files.back());
  });
}

}  // namespace Ivra::UI
