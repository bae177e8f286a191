#include "Support/LogRecorder.h"

#include <mutex>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Testing {
namespace {

using Framework::LogEntryLevel;

struct Record {
  std::mutex Guard;
  std::vector<std::pair<LogEntryLevel, QString>> Lines;
};

class RecordingLogger final : public Framework::ILogger {
 public:
  RecordingLogger(std::shared_ptr<Record> record, QString name) : _record(std::move(record)), _name(std::move(name)) {}

  void Write(LogEntryLevel level, const QString& message, const std::exception_ptr& failure) override {
    constexpr std::array levels{"Debug", "Info", "Warn", "Error", "Fatal"};
    QString line = Format("{0} {1} > {2}", levels[static_cast<size_t>(level)], _name, message);
    if (failure) line += " (" + MessageOf(failure) + ")";
    const std::scoped_lock lock(_record->Guard);
    _record->Lines.emplace_back(level, line);
  }

 private:
  std::shared_ptr<Record> _record;
  QString _name;
};

}  // namespace

class LogRecorder::Factory final : public Framework::ILoggerFactory {
 public:
  std::shared_ptr<Framework::ILogger> GetLogger(const QString& name) override {
    return std::make_shared<RecordingLogger>(Written, name);
  }

  const std::shared_ptr<Record> Written = std::make_shared<Record>();
};

LogRecorder::LogRecorder() : _factory(std::make_shared<Factory>()), _previous(Framework::SetLoggerFactory(_factory)) {}

LogRecorder::~LogRecorder() { Framework::SetLoggerFactory(_previous); }

QStringList LogRecorder::Lines(LogEntryLevel least) const {
  const std::scoped_lock lock(_factory->Written->Guard);
  QStringList lines;
  for (const auto& [level, line] : _factory->Written->Lines)
    if (level >= least) lines.append(line);
  return lines;
}

}  // namespace Ivra::Testing
