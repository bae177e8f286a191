/*
 * Sends log lines from any thread to the installed factory, or the graver ones to stderr while
 * there is none. Logger and DiscreetLog first settle what the discreet mode lets through, then
 * both go through put, which swallows whatever is thrown on the way.
 */
#include "Ivra.Framework/Core/Logger.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <utility>

#include "Ivra.Framework/Core/DiscreetLog.h"
#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Framework {
namespace {

// Apart from the container, which belongs to the home thread: the pool logs too.
std::mutex factoryGuard;
std::shared_ptr<ILoggerFactory> installedFactory;
std::atomic<bool> isDiscreet = false;

// Copies the pointer under the lock, so that writing happens outside it and the factory stays
// alive even if it is replaced meanwhile.
std::shared_ptr<ILoggerFactory> currentFactory() {
  const std::scoped_lock lock(factoryGuard);
  return installedFactory;
}

void put(const char* source, LogEntryLevel level, const QString& message, const std::exception_ptr& failure) noexcept {
  try {
    if (const auto factory = currentFactory())
      factory->GetLogger(source)->Write(level, message, failure);
    else if (level >= LogEntryLevel::Warn)
      std::fprintf(stderr, "%s > %s %s\n", source, qUtf8Printable(message), qUtf8Printable(Describe(failure)));
  } catch (...) {  // A log that fails has nowhere to say so.
  }
}

}  // namespace

std::shared_ptr<ILoggerFactory> SetLoggerFactory(std::shared_ptr<ILoggerFactory> factory) {
  const std::scoped_lock lock(factoryGuard);
  return std::exchange(installedFactory, std::move(factory));
}

void DiscreetLog::Switch(bool isOn) { isDiscreet = isOn; }

void DiscreetLog::Write(const char* source, LogEntryLevel level, const QString& text, const QString& harmless) {
  put(source, level, isDiscreet ? harmless : text, {});
}

// In discreet mode the message is dropped and so are Debug and Info lines. Of the failure only the
// description up to the first ": " remains: "A: b" is logged as "A". The exception itself is not
// handed on, or the logger could still print it.
void Logger::write(LogEntryLevel level, const QString& message, const std::exception_ptr& failure) const noexcept {
  if (!isDiscreet)
    put(_name, level, message, failure);
  else if (level >= LogEntryLevel::Warn)
    put(_name, level, Describe(failure).section(": ", 0, 0), {});
}

}  // namespace Ivra::Framework
