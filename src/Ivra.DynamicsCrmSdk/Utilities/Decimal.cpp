/*
 * Keeps a number as whole digits, a scale and a sign, so that decimal fractions stay exact:
 * 1250.50 is 125050 with scale 2. Parse takes off the sign, the currency sign and the exponent,
 * gathers the digits through tryAppend and lets tryShift apply the exponent last. FromDouble and
 * the comparison go by way of text, through Parse and ToString.
 */
#include "Ivra.DynamicsCrmSdk/Utilities/Decimal.h"

#include <algorithm>
#include <cmath>

namespace Ivra::DynamicsCrmSdk {
namespace {

constexpr unsigned __int128 Limit = static_cast<unsigned __int128>(1) << 96;
// Bounds the loops in tryShift. Far smaller exponents already make a number too large or round it
// to 0, so the cut changes no result.
constexpr int LongestExponent = 1000;

/// Takes the sign off the text, wherever it stands: "-5", "5-", "(5)".
bool TakeSign(QStringView& text) {
  if (text.startsWith('(') && text.endsWith(')')) {
    text = text.sliced(1).chopped(1).trimmed();
    return true;
  }
  for (const QChar sign : {'-', '+'}) {
    if (text.startsWith(sign))
      text = text.sliced(1).trimmed();
    else if (text.endsWith(sign))
      text = text.chopped(1).trimmed();
    else
      continue;
    return sign == '-';
  }
  return false;
}

}  // namespace

// Negated as unsigned, because the lowest qint64 has no positive counterpart.
Decimal::Decimal(qint64 whole)
    : _digits(whole < 0 ? 0 - static_cast<quint64>(whole) : static_cast<quint64>(whole)), _isNegative(whole < 0) {}

bool Decimal::tryAppend(int digit) {
  // Cannot overflow: ten times a number near 2^96 still fits into 128 bits.
  const Digits longer = _digits * 10 + static_cast<Digits>(digit);
  if (longer >= Limit) return false;
  _digits = longer;
  return true;
}

// Moves the point: "1.5E3" comes as 15 with scale 1, first loses the scale and then gets two
// zeros, 1500. Zero stays zero for any exponent.
bool Decimal::tryShift(int exponent) {
  for (; exponent > 0; --exponent) {
    if (_scale > 0)
      --_scale;
    else if (!tryAppend(0))
      return _digits == 0;
  }
  _scale -= exponent;
  // Only the last digit dropped decides the rounding. Rounding at each step would turn a dropped
  // 49 into 5 and then wrongly up.
  for (; _scale > LargestScale; --_scale) _digits = _digits / 10 + (_digits % 10 >= 5 && _scale == LargestScale + 1);
  return true;
}

std::optional<Decimal> Decimal::Parse(QStringView text) {
  text = text.trimmed();
  Decimal result;
  result._isNegative = TakeSign(text);
  if (text.startsWith(u'\u00A4')) text = text.sliced(1).trimmed();  // The currency of no language.
  if (text.endsWith(u'\u00A4')) text = text.chopped(1).trimmed();

  int exponent = 0;
  // indexOf gives -1 for the letter that is absent, so the larger one is the place of the
  // exponent.
  if (const auto letter = std::max(text.indexOf('e'), text.indexOf('E')); letter >= 0) {
    bool isNumber = false;
    exponent = std::clamp(text.sliced(letter + 1).toInt(&isNumber), -LongestExponent, LongestExponent);
    if (!isNumber) return std::nullopt;
    text = text.first(letter);
  }

  bool hasDigits = false, isFraction = false, isFull = false;
  for (const QChar c : text) {
    if (c == '.' && !isFraction) {
      isFraction = true;
    } else if (c >= '0' && c <= '9') {
      const int digit = c.digitValue();
      hasDigits = true;
      // Digits past the 28th of the fraction are still checked to be digits, but only the first of
      // them rounds.
      if (isFull) continue;
      if (isFraction && result._scale == LargestScale)
        isFull = true;
      else if (result.tryAppend(digit))
        result._scale += isFraction;
      else if (isFraction)
        isFull = true;
      else
        return std::nullopt;
      if (isFull && digit >= 5) ++result._digits;
    } else if (c != ',' || isFraction || !hasDigits) {
      return std::nullopt;
    }
  }
  // Rounding up adds 1 without a check, so the digits can reach the limit and are compared once
  // more.
  if (!hasDigits || !result.tryShift(exponent) || result._digits >= Limit) return std::nullopt;
  return result;
}

std::optional<Decimal> Decimal::FromDouble(double number) {
  return std::isfinite(number) ? Parse(QString::number(number, 'g', 15)) : std::nullopt;
}

QString Decimal::ToString() const {
  QString text;
  for (Digits rest = _digits; rest > 0; rest /= 10) text.prepend(QChar('0' + static_cast<int>(rest % 10)));
  // Leaves a digit before the point: 5 with scale 2 becomes "005" and then "0.05".
  text = text.rightJustified(_scale + 1, '0');
  if (_scale > 0) text.insert(text.size() - _scale, '.');
  return _isNegative && _digits != 0 ? '-' + text : text;
}

bool Decimal::operator==(const Decimal& other) const {
  const auto shortest = [](Decimal number) {
    for (; number._scale > 0 && number._digits % 10 == 0; --number._scale) number._digits /= 10;
    return number.ToString();
  };
  return shortest(*this) == shortest(other);
}

}  // namespace Ivra::DynamicsCrmSdk
