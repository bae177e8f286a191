#include "Ivra.Framework/Core/Text/Internal/DateFormat.h"

#include <QRegularExpression>
#include <optional>

namespace Ivra::Framework::Internal {
namespace {

std::optional<QString> byLetter(const QDateTime& date, QChar letter, const QLocale& locale) {
  static const QRegularExpression year("y+"), zone(" ?\\(?t\\)?");
  const QString shortDate = locale.dateFormat(QLocale::ShortFormat).replace(year, "yyyy");
  const QString longDate = locale.dateFormat(QLocale::LongFormat);
  const QString shortTime = locale.timeFormat(QLocale::ShortFormat);
  const QString longTime = locale.timeFormat(QLocale::LongFormat).remove(zone);

  switch (letter.unicode()) {
    case 'd':
      return locale.toString(date, shortDate);
    case 'D':
      return locale.toString(date, longDate);
    case 't':
      return locale.toString(date, shortTime);
    case 'T':
      return locale.toString(date, longTime);
    case 'f':
      return locale.toString(date, longDate + ' ' + shortTime);
    case 'F':
      return locale.toString(date, longDate + ' ' + longTime);
    case 'g':
      return locale.toString(date, shortDate + ' ' + shortTime);
    case 'G':
      return locale.toString(date, shortDate + ' ' + longTime);
    case 'm':
    case 'M':
      return locale.toString(date, shortDate.startsWith('M') ? u"MMMM d" : u"d MMMM");
    case 'y':
    case 'Y':
      return locale.toString(date, u"MMMM yyyy");
    case 's':
      return date.toString(u"yyyy-MM-dd'T'HH:mm:ss");
    case 'u':
      return date.toUTC().toString(u"yyyy-MM-dd HH:mm:ss'Z'");
    case 'o':
    case 'O':
      return FormatDate(date, u"yyyy-MM-ddTHH:mm:ss.fffffffzzz", QLocale::c());
    default:
      return std::nullopt;
  }
}

QString padded(int number, qsizetype width) { return QString::number(number).rightJustified(width, '0'); }

/// What a run of `count` equal characters stands for.
QString field(const QDateTime& date, QChar letter, qsizetype count, const QLocale& locale) {
  const QTime time = date.time();
  switch (letter.unicode()) {
    case 'd':
    case 'M':
      return locale.toString(date.date(), QString(std::min<qsizetype>(count, 4), letter));
    case 'y':
      return padded(count > 2 ? date.date().year() : date.date().year() % 100, count);
    case 'H':
      return padded(time.hour(), count);
    case 'h':
      return padded((time.hour() + 11) % 12 + 1, count);
    case 'm':
      return padded(time.minute(), count);
    case 's':
      return padded(time.second(), count);
    case 'f':
      return padded(time.msec(), 3).leftJustified(count, '0', true);
    case 't':
      return (time.hour() < 12 ? locale.amText() : locale.pmText()).left(count == 1 ? 1 : -1);
    case 'z': {
      const int minutes = std::abs(date.offsetFromUtc()) / 60;
      const QString hours = (date.offsetFromUtc() < 0 ? '-' : '+') + padded(minutes / 60, count == 1 ? 1 : 2);
      return count > 2 ? hours + ':' + padded(minutes % 60, 2) : hours;
    }
    case '%':  // Only keeps a single letter from being read as a whole format.
      return {};
    default:
      return {count, letter};
  }
}

}  // namespace

QString FormatDate(const QDateTime& date, QStringView format, const QLocale& locale) {
  if (!date.isValid()) return {};
  if (format.size() == 1)
    if (const auto text = byLetter(date, format[0], locale)) return *text;

  QString text;
  for (qsizetype i = 0, end = 0; i < format.size(); i = end) {
    const QChar c = format[i];
    if (c == '\'' || c == '"') {
      const qsizetype close = format.indexOf(c, i + 1);
      end = (close < 0 ? format.size() : close) + 1;
      text += format.sliced(i + 1, end - i - 2);
    } else if (c == '\\') {
      end = i + 2;
      text += format.mid(i + 1, 1);
    } else {
      while (end < format.size() && format[end] == c) ++end;
      text += field(date, c, end - i, locale);
    }
  }
  return text;
}

}  // namespace Ivra::Framework::Internal
