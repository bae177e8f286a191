/*
 * Reads and writes lengths such as "120" or "50%", keeping a percentage as its fraction; both
 * directions use the same number options, so text written in a locale can be read back in it.
 */
#include "Ivra.Sdk/Editor/DoubleOrPercent.h"

namespace Ivra::Sdk {
namespace {

/// Without group separators, so that "1,5" is never read as fifteen.
QLocale plain(QLocale locale) {
  locale.setNumberOptions(QLocale::OmitGroupSeparator | QLocale::RejectGroupSeparator);
  return locale;
}

}  // namespace

std::optional<DoubleOrPercent> DoubleOrPercent::Parse(const QString& text, const QLocale& locale) {
  const bool isPercent = text.endsWith('%');
  const QString digits = isPercent ? text.chopped(1) : text;
  // `QLocale` itself skips blanks around a number, so they are refused here; "50 %" fails too,
  // since "50 " is left.
  bool isNumber = digits.trimmed() == digits;
  if (!isNumber) return std::nullopt;
  const double number = plain(locale).toDouble(digits, &isNumber);
  if (!isNumber || !qIsFinite(number)) return std::nullopt;
  return DoubleOrPercent{isPercent ? number / 100 : number, isPercent};
}

QString DoubleOrPercent::ToString(const QLocale& locale) const {
  // Fifteen digits: 0.07 is 7 %, and not 7.000000000000001 %.
  const double shown = IsPercent ? QString::number(Value * 100, 'g', 15).toDouble() : Value;
  return plain(locale).toString(shown, 'f', QLocale::FloatingPointShortest) + (IsPercent ? "%" : "");
}

}  // namespace Ivra::Sdk
