#pragma once
#include <cmath>

#include "Ivra.Framework/Services/Res.h"

// Numbers as the simulators take and show them. Amounts are in the currency of the universe's culture.
namespace Ivra::BasePlugin {

/// The most that any amount counts for.
constexpr double MostMoney = 1e12;
constexpr double MostYears = 100;
constexpr double LeastStep = 0.01;

/// What settings and projects say may be anything: more than `most` counts as that, and less than `least` or no number
/// at all as the fallback.
inline double Checked(double value, double fallback, double most, double least = 0) {
  return std::isfinite(value) && value >= least ? std::min(value, most) : fallback;
}

/// Cuts off what exceeds a whole number of steps. What rounding errors take from one counts as whole.
inline double Cut(double amount, double step) { return std::floor(amount / step + 1e-9) * step; }

/// The number in a pattern such as "{0:C0}".
inline QString TextOf(double value, QStringView pattern) {
  return Framework::FormatList(pattern, Framework::FormatArguments(value), Res::GetCurrentCulture());
}

/// In whole units: "$1,050".
inline QString AmountText(double amount) { return TextOf(amount, u"{0:C0}"); }
/// The same, but short where it is large: "$237.5K", "$2.5M".
QString ShortAmountText(double amount);

}  // namespace Ivra::BasePlugin
