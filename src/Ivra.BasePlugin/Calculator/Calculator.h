#pragma once
#include <QLocale>

namespace Ivra::BasePlugin {

enum class CalculatorOperation { none, add, substract, multiply, divide };

/// A pocket calculator: each operation is applied to the result so far, so that 2 + 3 × 4 = gives 20.
class Calculator {
 public:
  explicit Calculator(const QLocale& culture);

  const QString& DecimalSeparator() const { return _point; }
  double Result() const { return _result; }
  /// What is being typed, else the result, in the digits and separators of the culture.
  QString DisplayedNumber() const;

  // Its keys.
  void AddDigit(const QString& digit) { type(digit); }
  void AddDecimalPoint();
  /// Applies what is pending first. With nothing typed since, it only takes the place of what is pending.
  void ChangeOperation(CalculatorOperation operation);
  void Calculate() { ChangeOperation(CalculatorOperation::none); }
  /// Takes the last typed character back.
  void Undo() { _entry.chop(1); }
  void Reset();

 private:
  void type(const QString& text);
  void updateResult(double number);
  QString resultText() const;

  QLocale _culture;
  QString _point;
  double _result = 0;
  CalculatorOperation _operation = CalculatorOperation::none;
  QString _entry;  // Digits, and at most one decimal separator.
};

}  // namespace Ivra::BasePlugin
