#include "Ivra.BasePlugin/Timer/DurationText.h"

#include <QRegularExpression>
#include <array>

namespace Ivra::BasePlugin {
namespace {

using std::chrono::hours, std::chrono::minutes, std::chrono::seconds;

/// Names come from content, and may hold any number.
qint64 NumberOf(const QString& digits) {
  constexpr qint64 most = 1'000'000;
  bool fits = false;
  const qint64 number = digits.toLongLong(&fits);
  return fits ? std::min(number, most) : most;
}

}  // namespace

QString DurationText(Milliseconds duration) {
  const auto digits = [](auto number) { return QString::number(number).rightJustified(2, '0'); };
  return digits(duration / 1h) + ':' + digits(duration / 1min % 60) + ':' + digits(duration / 1s % 60);
}

std::optional<Milliseconds> ParseDuration(const QString& text) {
  static const QRegularExpression numbers(
      "([0-9]+)(?:(heures|heure|hours|hour|h)|(minutes|minute|min|m)|(secondes|seconde|seconds|second|sec|s))?",
      QRegularExpression::CaseInsensitiveOption);
  std::optional<qint64> bare;
  qsizetype endOfHours = -1;
  std::array<std::optional<qint64>, 3> units;
  for (auto found = numbers.globalMatch(text); found.hasNext();) {
    const QRegularExpressionMatch match = found.next();
    const qint64 number = NumberOf(match.captured(1));
    int unit = match.lastCapturedIndex() - 2;
    if (unit < 0 && match.capturedStart() == endOfHours) unit = 1;  // "1h30"
    if (unit == 0) endOfHours = match.capturedEnd();
    bare = unit < 0 ? std::optional(number) : std::nullopt;
    if (unit >= 0) units[static_cast<size_t>(unit)] = number;
  }
  if (bare) units[2] = bare;
  if (!units[0] && !units[1] && !units[2]) return std::nullopt;
  return hours(units[0].value_or(0)) + minutes(units[1].value_or(0)) + seconds(units[2].value_or(0));
}

std::optional<Milliseconds> ParseDuration(const QString& text, QString format) {
  format.remove('\\');  // Some escape what is no letter.
  QString pattern;
  for (qsizetype i = 0; i < format.size();) {
    const QChar letter = format[i];
    qsizetype count = 1;
    while (i + count < format.size() && format[i + count] == letter) ++count;
    i += count;
    if (letter == 'h' || letter == 'm' || letter == 's')
      pattern += QString("(?<%1>[0-9]{%2})").arg(letter).arg(count == 1 ? "1,2" : QString::number(count));
    else
      pattern += QRegularExpression::escape(QString(count, letter));
  }
  const QRegularExpressionMatch match =
      QRegularExpression(QRegularExpression::anchoredPattern(pattern)).match(text.trimmed());
  if (!match.hasMatch()) return std::nullopt;
  return hours(NumberOf('0' + match.captured("h"))) + minutes(NumberOf('0' + match.captured("m"))) +
         seconds(NumberOf('0' + match.captured("s")));
}

}  // namespace Ivra::BasePlugin
