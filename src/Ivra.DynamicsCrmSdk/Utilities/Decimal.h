#pragma once
#include <QString>
#include <optional>

namespace Ivra::DynamicsCrmSdk {

/// An exact number of up to 28 digits, as amounts of money are kept: 1250.50 stays 1250.50.
class Decimal {
 public:
  static constexpr int LargestScale = 28;

  Decimal() = default;
  explicit Decimal(qint64 whole);

  /// A number in any form that needs no language: "1250.50", " -1,250.5", "(12)", "1.5E3". Nothing for other texts, and
  /// for numbers that are too large. Excess digits of the fraction are rounded away.
  static std::optional<Decimal> Parse(QStringView text);
  /// By the number's 15 leading digits, which is what a person sees of it. Nothing where it is none, or too large.
  static std::optional<Decimal> FromDouble(double number);

  /// "-1250.50"
  QString ToString() const;
  double ToDouble() const { return ToString().toDouble(); }

  /// 1.5 and 1.50 are equal.
  bool operator==(const Decimal& other) const;

 private:
  using Digits = unsigned __int128;  // Below 2^96.

  bool tryAppend(int digit);
  bool tryShift(int exponent);

  Digits _digits = 0;
  int _scale = 0;  // How many of the digits stand behind the point.
  bool _isNegative = false;
};

}  // namespace Ivra::DynamicsCrmSdk
