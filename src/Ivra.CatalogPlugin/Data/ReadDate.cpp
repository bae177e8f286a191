#include "Ivra.CatalogPlugin/Data/ReadDate.h"

#include <QRegularExpression>

namespace Ivra::CatalogPlugin {
namespace {

/// Of years with two digits these are the last, and the rest belong to the century before.
constexpr int lastShortYear = 2049;

/// The parts in the order that the culture writes them, as "dMy".
QString orderOf(const QLocale& culture) {
  QString order;
  for (const QChar c : culture.dateFormat(QLocale::ShortFormat))
    if (QStringView(u"dMy").contains(c) && !order.contains(c)) order += c;
  return order.size() == 3 ? order : QStringLiteral("dMy");
}

int fullYear(const QString& digits) {
  const int year = digits.toInt();
  if (digits.size() > 2) return year;
  return 2000 + year > lastShortYear ? 1900 + year : 2000 + year;
}

/// "March" or "Mar." in that culture; 0 for any other word.
int monthNamed(const QString& word, const QLocale& culture) {
  for (int month = 1; month <= 12; ++month)
    for (const auto length : {QLocale::LongFormat, QLocale::ShortFormat})
      if (culture.monthName(month, length).remove('.').compare(word, Qt::CaseInsensitive) == 0) return month;
  return 0;
}

/// Invalid where the text is none. A month by itself begins on its first day.
QDate readDay(const QString& text, const QLocale& culture) {
  static const QRegularExpression digits(R"(^(\d{1,4})([-/. ])(\d{1,2})\2(\d{1,4})\.?$)");
  static const QRegularExpression month(R"(^(\d{1,2})[-/.](\d{4})$)");
  static const QRegularExpression named(
      R"(^(?:(\d{1,2})[-/. ]+)?(\p{L}+)\.?(?:[-/ ]+(\d{1,2}),)?[-/ ]+(\d{4}|\d{2})$)");
  if (const auto match = digits.match(text); match.hasMatch()) {
    const QString parts[] = {match.captured(1), match.captured(3), match.captured(4)};
    const QString order = parts[0].size() == 4 ? QStringLiteral("yMd") : orderOf(culture);
    const auto part = [&](QChar which) { return parts[order.indexOf(which)]; };
    return {fullYear(part('y')), part('M').toInt(), part('d').toInt()};
  }
  if (const auto match = month.match(text); match.hasMatch())
    return {match.captured(2).toInt(), match.captured(1).toInt(), 1};
  if (const auto match = named.match(text); match.hasMatch()) {
    const QString day = match.captured(1) + match.captured(3), year = match.captured(4);
    if (day.isEmpty() && year.size() == 2) return {};  // "March 15" may be a day.
    return {fullYear(year), monthNamed(match.captured(2), culture), day.isEmpty() ? 1 : day.toInt()};
  }
  return {};
}

}  // namespace

std::optional<QDateTime> ReadDate(const QString& text, const QLocale& culture) {
  static const QRegularExpression pattern(
      R"(^\s*(.+?)(?:[T ,]\s*(\d{1,2}):(\d{2})(?::(\d{2})(?:\.\d+)?)?\s*(AM|PM)?(?:\s*(?:Z|[-+]\d{2}:?\d{2}))?)?\s*$)",
      QRegularExpression::CaseInsensitiveOption);
  const QRegularExpressionMatch match = pattern.match(text);
  int hour = match.captured(2).toInt();
  if (const QString half = match.captured(5).toUpper(); !half.isEmpty()) hour = hour % 12 + (half == "PM" ? 12 : 0);
  const QDate date = readDay(match.captured(1), culture);
  const QTime time(hour, match.captured(3).toInt(), match.captured(4).toInt());
  if (!date.isValid() || !time.isValid()) return std::nullopt;
  return QDateTime(date, time, Qt::UTC);
}

}  // namespace Ivra::CatalogPlugin
