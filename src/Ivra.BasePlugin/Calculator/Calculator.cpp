#include "Ivra.BasePlugin/Calculator/Calculator.h"

#include <cmath>

namespace Ivra::BasePlugin {
namespace {

constexpr qsizetype LongestEntry = 16;

/// Where two numbers almost cancel out, their rounding errors would be digits of the sum: 1234.56 - 1234.5 is 0.06.
double Sum(double a, double b) {
  const double sum = a + b, larger = std::max(std::abs(a), std::abs(b));
  if (sum == 0 || !(std::abs(sum) < larger / 2)) return sum;
  const double scale = std::pow(10, std::clamp(15 - std::ceil(std::log10(larger)), 0.0, 300.0));
  return std::round(sum * scale) / scale;
}

}  // namespace

Calculator::Calculator(const QLocale& culture) : _culture(culture), _point(culture.decimalPoint()) {
  _culture.setNumberOptions(QLocale::OmitGroupSeparator);
}

void Calculator::type(const QString& text) {
  if (_entry.isEmpty() && _operation == CalculatorOperation::none) _result = 0;
  if (_entry.size() < LongestEntry) _entry += text;
}

void Calculator::AddDecimalPoint() {
  if (!_entry.contains(_point)) type(_point);
}

void Calculator::ChangeOperation(CalculatorOperation operation) {
  if (!_entry.isEmpty()) updateResult(QString(_entry).replace(_point, ".").toDouble());  // 0 for a mere separator.
  _operation = operation;
  _entry.clear();
}

void Calculator::updateResult(double number) {
  using enum CalculatorOperation;
  if (_operation == none) _result = number;
  if (_operation == add) _result = Sum(_result, number);
  if (_operation == substract) _result = Sum(_result, -number);
  if (_operation == multiply) _result *= number;
  if (_operation == divide && number != 0) _result /= number;
}

void Calculator::Reset() {
  _result = 0;
  _operation = CalculatorOperation::none;
  _entry.clear();
}

/// With 15 digits, or it would show that 0.1 + 0.2 is not quite 0.3. Whole numbers are exact for one digit more.
QString Calculator::resultText() const {
  if (!std::isfinite(_result)) return _culture.toString(_result);
  const double shown = QString::number(_result, 'g', 15).toDouble();
  const bool isWhole = shown == std::trunc(shown);
  return _culture.toString((isWhole ? std::round(_result) : shown) + 0.0, 'g', isWhole ? 16 : 15);  // Never "-0".
}

QString Calculator::DisplayedNumber() const {
  const QString text = _entry.isEmpty() ? resultText() : _entry;
  const bool isNegative = text.startsWith(_culture.negativeSign());
  const qsizetype start = isNegative ? _culture.negativeSign().size() : 0;
  qsizetype end = text.indexOf(_point);
  if (end < 0) end = text.size();
  QString shown = text;
  const auto isDigit = [](QChar c) { return c.isDigit(); };
  if (!std::all_of(text.begin() + start, text.begin() + end, isDigit)) return text;  // "1e+16", "inf".
  for (qsizetype place = end - 3; place > start; place -= 3) shown.insert(place, _culture.groupSeparator());
  return shown;
}

}  // namespace Ivra::BasePlugin
