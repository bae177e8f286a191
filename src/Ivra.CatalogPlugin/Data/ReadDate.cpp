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

}  // namespace

std::optional<QDateTime> ReadDate(const QString& text, const QLocale& culture) {
  static const QRegularExpression pattern(
      R"(^\s*(\d{1,4})([-/. ])(\d{1,2})\2(\d{1,4})\.?(?:[T ,]\s*(\d{1,2}):(\d{2})(?::(\d{2})(?:\.\d+)?)?\s*(AM|PM)?)"
      R"(\s*(?:Z|[-+]\d{2}:?\d{2})?)?\s*$)",
      QRegularExpression::CaseInsensitiveOption);
  const QRegularExpressionMatch match = pattern.match(text);
  if (!match.hasMatch()) return std::nullopt;

  const QString parts[] = {match.captured(1), match.captured(3), match.captured(4)};
  const QString order = parts[0].size() == 4 ? QStringLiteral("yMd") : orderOf(culture);
  const auto part = [&](QChar which) { return parts[order.indexOf(which)]; };
  const QDate date(fullYear(part('y')), part('M').toInt(), part('d').toInt());

  int hour = match.captured(5).toInt();
  if (const QString half = match.captured(8).toUpper(); !half.isEmpty()) hour = hour % 12 + (half == "PM" ? 12 : 0);
  const QTime time(hour, match.captured(6).toInt(), match.captured(7).toInt());
  if (!date.isValid() || !time.isValid()) return std::nullopt;
  return QDateTime(date, time, Qt::UTC);
}

}  // namespace Ivra::CatalogPlugin
