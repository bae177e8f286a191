#include "Ivra.Framework/Core/Text/Format.h"

#include <QDateTime>
#include <optional>

#include "Ivra.Framework/Core/Text/DateCulture.h"
#include "Ivra.Framework/Core/Text/Internal/DateFormat.h"
#include "Ivra.Framework/Core/Text/Internal/NumberFormat.h"

namespace Ivra::Framework {
namespace {

constexpr int widestPlace = 1000;  // Patterns also come from content files.

/// `place` is what stands between the braces: "index[,width][:format]".
std::optional<QString> fill(QStringView place, std::span<const QVariant> arguments, const QLocale& locale) {
  const qsizetype colon = place.indexOf(':');
  const QStringView head = colon < 0 ? place : place.first(colon);
  const qsizetype comma = head.indexOf(',');
  bool hasIndex = false;
  const uint index = (comma < 0 ? head : head.first(comma)).toUInt(&hasIndex);
  if (!hasIndex || index >= arguments.size()) return std::nullopt;

  const QString text = FormatValue(arguments[index], colon < 0 ? QStringView() : place.sliced(colon + 1), locale);
  const int width = comma < 0 ? 0 : std::clamp(head.sliced(comma + 1).toInt(), -widestPlace, widestPlace);
  return width < 0 ? text.leftJustified(-width) : text.rightJustified(width);
}

}  // namespace

QString FormatValue(const QVariant& value, QStringView format, const QLocale& locale) {
  if (format.isEmpty()) return value.toString();
  switch (value.typeId()) {
    case QMetaType::QDate:
    case QMetaType::QDateTime:
      return Internal::FormatDate(value.toDateTime(), format, DateCulture(locale));
    case QMetaType::QTime:
      return Internal::FormatDate(QDateTime({2000, 1, 1}, value.toTime()), format, DateCulture(locale));
    case QMetaType::Double:
    case QMetaType::Float:
    case QMetaType::Int:
    case QMetaType::Long:
    case QMetaType::LongLong:
    case QMetaType::Short:
    case QMetaType::UChar:
    case QMetaType::UInt:
    case QMetaType::ULong:
    case QMetaType::ULongLong:
    case QMetaType::UShort:
      return Internal::FormatNumber(value, format, locale);
    default:
      return value.toString();
  }
}

QString FormatList(QStringView pattern, std::span<const QVariant> arguments, const QLocale& locale) {
  QString text;
  for (qsizetype i = 0; i < pattern.size(); ++i) {
    const QChar c = pattern[i];
    if ((c == '{' || c == '}') && pattern.mid(i + 1).startsWith(c)) {
      ++i;
    } else if (const qsizetype end = c == '{' ? pattern.indexOf('}', i) : -1; end > 0) {
      if (const auto filled = fill(pattern.sliced(i + 1, end - i - 1), arguments, locale)) {
        text += *filled;
        i = end;
        continue;
      }
    }
    text += c;
  }
  return text;
}

}  // namespace Ivra::Framework
