/*
 * Formats a log entry in two ways: in brief, and for the file with time, offset and failure.
 */
#include "Ivra.UI/Services/Logging/LogEntry.h"

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::UI {
namespace {

// Indexed by the numeric value of Level, so the order must match that enum.
constexpr struct {
  const char* Name;
  const char* Short;
} levels[] = {{"Debug", "DBG"}, {"Info", "INF"}, {"Warn", "WRN"}, {"Error", "ERR"}, {"Fatal", "FTL"}};

QString offsetOf(const QDateTime& time) {
  const int minutes = time.offsetFromUtc() / 60;
  // The sign is set apart: -30 minutes gives -00:30, where -30 / 60 alone would lose it as 0.
  return QString::asprintf("%c%02d:%02d", minutes < 0 ? '-' : '+', std::abs(minutes) / 60, std::abs(minutes) % 60);
}

}  // namespace

QString LogEntry::ToString() const {
  return QString("[%1] %2 > %3").arg(levels[static_cast<int>(Level)].Name, Context, Text);
}

QString LogEntry::ToFileText(const QDateTime& time, const std::exception_ptr& failure) const {
  const QString line = QString("%1 %2 [%3] %4 > %5\n")
                           .arg(time.toString("yyyy-MM-dd HH:mm:ss"), offsetOf(time),
                                levels[static_cast<int>(Level)].Short, Context, Text);
  return failure ? line + Framework::Describe(failure) + '\n' : line;
}

}  // namespace Ivra::UI
