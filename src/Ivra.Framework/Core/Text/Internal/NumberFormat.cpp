#include "Ivra.Framework/Core/Text/Internal/NumberFormat.h"

#include <cmath>
#include <optional>

#include "Ivra.Framework/Core/Text/Culture.h"

namespace Ivra::Framework::Internal {
namespace {

/// Halves go away from zero, also one such as 1.005, which is a hair less in binary.
double rounded(double value, int decimals) {
  constexpr double hair = 1 + 2 * std::numeric_limits<double>::epsilon();
  const double scale = std::pow(10.0, decimals);
  if (std::abs(value * scale) >= 1e15) return value;
  return std::round(value * scale * hair) / scale + 0.0;  // The sum turns -0 into 0.
}

/// Spanish and Polish write "1250" and "12.500". There, Qt leaves out the first mark of "1.250.000", too.
QString withFirstMark(QString text, const QLocale& locale) {
  const QString mark = locale.groupSeparator();
  const qsizetype at = text.indexOf(mark);
  const bool lacksOne = at > 3 && at + 1 < text.size() && text[at - 4].isDigit() && text[at + 1].isDigit();
  return lacksOne ? text.insert(at - 3, mark) : text;
}

QString fixed(double value, int decimals, QLocale locale, bool grouped) {
  locale.setNumberOptions(grouped ? QLocale::DefaultNumberOptions : QLocale::OmitGroupSeparator);
  const QString text = locale.toString(rounded(value, decimals), 'f', decimals);
  return grouped ? withFirstMark(text, locale) : text;
}

std::optional<QString> byLetter(const QVariant& number, QStringView format, QLocale locale) {
  bool hasDigits = false;
  const int digits = format.sliced(1).toUShort(&hasDigits);
  if (format.size() > 3 || (format.size() > 1 && !hasDigits)) return std::nullopt;
  const int decimals = hasDigits ? digits : 2;
  const double value = number.toDouble();
  const qlonglong whole = number.toLongLong();

  switch (format[0].toUpper().unicode()) {
    case 'C':
      return withFirstMark(locale.toCurrencyString(rounded(value, decimals), CurrencySymbol(locale), decimals), locale);
    case 'D':
      return (whole < 0 ? "-" : "") + QString::number(whole).remove('-').rightJustified(digits, '0');
    case 'E':
      return locale.toString(value, format[0].toLatin1(), hasDigits ? digits : 6);
    case 'F':
      return fixed(value, decimals, locale, false);
    case 'G':
      locale.setNumberOptions(QLocale::OmitGroupSeparator);
      return locale.toString(value, 'g', digits > 0 ? digits : 15);
    case 'N':
      return fixed(value, decimals, locale, true);
    case 'P':
      return fixed(value * 100, decimals, locale, true) + (locale.language() == QLocale::French ? "\u00A0%" : "%");
    case 'X': {
      const QString hex = QString::number(whole, 16).rightJustified(digits, '0');
      return format[0].isUpper() ? hex.toUpper() : hex;
    }
    default:
      return std::nullopt;
  }
}

/// A format such as "#,##0.## kg", taken apart.
struct Picture {
  QString Whole, Fraction;  // Their places, each a '0' or a '#'.
  QStringList Texts{""};    // What stands before each place, and after the last one.
  int Thousands = 0;        // Commas right before the point, or at the end: each divides by a thousand.
  bool HasPoint = false, IsGrouped = false, IsPercent = false;

  explicit Picture(QStringView format) {
    QChar quote;
    for (qsizetype i = 0; i < format.size(); ++i) {
      const QChar c = format[i];
      if (c == quote || (quote.isNull() && (c == '\'' || c == '"')))
        quote = quote.isNull() ? c : QChar();
      else if (!quote.isNull())
        Texts.last() += c;
      else if (c == '\\' && i + 1 < format.size())
        Texts.last() += format[++i];
      else
        read(c);
    }
  }

 private:
  void read(QChar c) {
    if (c == '0' || c == '#') {
      if (!HasPoint) IsGrouped |= std::exchange(Thousands, 0) > 0;
      (HasPoint ? Fraction : Whole) += c;
      Texts.append("");
    } else if (c == '.' && !HasPoint) {
      HasPoint = true;
    } else if (c == ',' && !Whole.isEmpty() && !HasPoint) {
      ++Thousands;
    } else {
      IsPercent |= c == '%';
      Texts.last() += c;
    }
  }
};

QString byPicture(double value, const Picture& picture, const QLocale& locale) {
  const qsizetype places = picture.Whole.size();
  if (places == 0 && picture.Fraction.isEmpty()) return picture.Texts.first();
  const int decimals = static_cast<int>(std::min<qsizetype>(picture.Fraction.size(), 15));
  value = rounded((picture.IsPercent ? value * 100 : value) / std::pow(1000.0, picture.Thousands), decimals);

  const QString plain = QString::number(std::abs(value), 'f', decimals);
  QString whole = plain.section('.', 0, 0), fraction = plain.section('.', 1);
  if (whole == "0") whole.clear();
  if (picture.Whole.contains('0')) whole = whole.rightJustified(places - picture.Whole.indexOf('0'), '0');
  while (fraction.size() > picture.Fraction.lastIndexOf('0') + 1 && fraction.endsWith('0')) fraction.chop(1);

  QString text = (value < 0 ? locale.negativeSign() : QString()) + picture.Texts.first();
  // `power` counts down to the units; the first place takes all digits that have no place of their own.
  for (qsizetype power = std::max(whole.size(), places) - 1; power >= 0; --power) {
    if (power < whole.size()) {
      text += whole[whole.size() - 1 - power];
      if (picture.IsGrouped && power > 0 && power % 3 == 0) text += locale.groupSeparator();
    }
    if (power < places) text += picture.Texts[places - power];
  }
  if (!fraction.isEmpty()) text += locale.decimalPoint();
  for (qsizetype i = 0; i < picture.Fraction.size(); ++i) text += fraction.mid(i, 1) + picture.Texts[places + 1 + i];
  return text;
}

}  // namespace

QString FormatNumber(const QVariant& number, QStringView format, QLocale locale) {
  const double value = number.toDouble();
  if (!std::isfinite(value)) return locale.toString(value);
  if (const auto text = byLetter(number, format, locale)) return *text;

  const QList<QStringView> sections = format.split(';');  // For positive numbers, negative ones and zero.
  if (value < 0 && !sections.value(1).isEmpty()) return byPicture(-value, Picture(sections[1]), locale);
  return byPicture(value, Picture(value == 0 && !sections.value(2).isEmpty() ? sections[2] : sections[0]), locale);
}

}  // namespace Ivra::Framework::Internal
