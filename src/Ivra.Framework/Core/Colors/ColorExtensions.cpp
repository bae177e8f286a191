/*
 * Converts between Qt's byte colours and hue, saturation and luminance, and changes a colour's
 * alpha. `ToHsl` works on channels scaled to 0 to 1 and derives its values from the smallest and
 * the largest of them. `ToRgb` goes back by reading one curve at three points of the wheel, a
 * third of a turn apart. As `ToHsl` rounds to two decimals, a colour that goes there and back may
 * return slightly changed.
 */
#include "Ivra.Framework/Core/Colors/ColorExtensions.h"

#include <algorithm>
#include <cmath>

namespace Ivra::Framework {
namespace {

// NaN fails the comparison too, and so becomes 0.
double ToUnit(double value) { return value > 0 ? std::min(value, 1.0) : 0; }

double TwoDecimals(double value) { return std::round(value * 100) / 100; }

/// Ties go to the even byte.
int ToByte(double channel) { return static_cast<int>(std::lrint(TwoDecimals(channel * 255))); }

// Needs a `range` above 0, which `ToHsl` checks first.
double HueOf(double red, double green, double blue, double max, double range) {
  // Between red and magenta the quotient is negative, hence the full turn: 255, 0, 128 gives
  // -30.12 and so 329.88.
  if (max == red) return 60 * (green - blue) / range + (green < blue ? 360 : 0);
  if (max == green) return 60 * (blue - red) / range + 120;
  return 60 * (red - green) / range + 240;
}

/// A channel rises from `low` to `high` and falls again during one turn of the colour wheel.
double ChannelAt(double turn, double low, double high) {
  if (turn < 0) turn += 1;
  if (turn > 1) turn -= 1;
  if (6 * turn < 1) return low + (high - low) * 6 * turn;
  if (2 * turn < 1) return high;
  if (3 * turn < 2) return low + (high - low) * (2.0 / 3 - turn) * 6;
  return low;
}

}  // namespace

HslColor ToHsl(const QColor& color, std::optional<double> saturation, std::optional<double> luminance) {
  const double red = color.red() / 255.0, green = color.green() / 255.0, blue = color.blue() / 255.0;
  const auto [min, max] = std::minmax({red, green, blue});
  const double range = max - min, sum = max + min;
  HslColor own{.Luminance = TwoDecimals(sum / 2)};
  if (range > 0) {
    own.Hue = TwoDecimals(HueOf(red, green, blue, max, range));
    own.Saturation = TwoDecimals(range / (sum <= 1 ? sum : 2 - sum));
  }
  return {own.Hue, ToUnit(saturation.value_or(own.Saturation)), ToUnit(luminance.value_or(own.Luminance))};
}

QColor ToRgb(const HslColor& color) {
  const double turn = ToUnit(color.Hue / 360);
  const double saturation = ToUnit(color.Saturation), luminance = ToUnit(color.Luminance);
  // `luminance` is the middle between low and high: 0.25 with a saturation of 0.5 gives 0.375 here
  // and 0.125 as the low end.
  const double high = luminance < 0.5 ? luminance * (1 + saturation) : luminance + saturation - luminance * saturation;
  const auto channel = [&](double offset) { return ToByte(ChannelAt(turn + offset, 2 * luminance - high, high)); };
  return {channel(1.0 / 3), channel(0), channel(-1.0 / 3)};
}

QColor ToAlpha(QColor color, double alpha) {
  // The cast cuts off, unlike `ToByte`: 0.5 gives 127.
  color.setAlpha(static_cast<int>(ToUnit(alpha) * 255));
  return color;
}

}  // namespace Ivra::Framework
