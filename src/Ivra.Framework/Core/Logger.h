#pragma once
#include <QString>
#include <exception>
#include <memory>

namespace Ivra::Framework {

struct UIActionDetails;

enum class LogEntryLevel { Debug, Info, Warn, Error, Fatal };

/// Writes the lines of one source. Called from any thread.
class ILogger {
 public:
  virtual ~ILogger() = default;
  virtual void Write(LogEntryLevel level, const QString& message, const std::exception_ptr& failure) = 0;
};

/// Called from any thread.
class ILoggerFactory {
 public:
  virtual ~ILoggerFactory() = default;
  virtual std::shared_ptr<ILogger> GetLogger(const QString& name) = 0;
};

/// From now on all lines go there. Without a factory, warnings and worse go to the terminal.
/// Gives back the factory that served until now.
std::shared_ptr<ILoggerFactory> SetLoggerFactory(std::shared_ptr<ILoggerFactory> factory);

/// What a class logs through: `constexpr Logger logger{"ProjectService"};` at the top of its file.
/// It looks for the factory only when it writes, works on any thread and never throws.
class Logger {
 public:
  constexpr explicit Logger(const char* name) : _name(name) {}

  void Debug(const QString& text, const std::exception_ptr& why = {}) const { write(LogEntryLevel::Debug, text, why); }
  void Info(const QString& text, const std::exception_ptr& why = {}) const { write(LogEntryLevel::Info, text, why); }
  void Warn(const QString& text, const std::exception_ptr& why = {}) const { write(LogEntryLevel::Warn, text, why); }
  void Error(const QString& text, const std::exception_ptr& why = {}) const { write(LogEntryLevel::Error, text, why); }
  void Fatal(const QString& text, const std::exception_ptr& why = {}) const { write(LogEntryLevel::Fatal, text, why); }

  /// What a user did: a line in the log and an analytics event. On the home thread; see Services/Analytics/UIAction.h.
  void UIAction(const QString& action) const;
  void UIAction(const QString& action, const UIActionDetails& details) const;
  /// A failure that reached a user, reported in the same two ways.
  void UIException(const std::exception_ptr& failure, const QString& catcherInfo = {}) const;

 private:
  void write(LogEntryLevel level, const QString& message, const std::exception_ptr& failure) const noexcept;

  const char* _name;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::Logger;
}
