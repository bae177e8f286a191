#include "Ivra.UI/Controls/Board/Geometry/SizeRules.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Ivra::UI {
namespace {

constexpr double smallestMinimum = 20;
constexpr double smallest = 80;
constexpr double largest = 6000;

QSizeF complete(PartialSize size, double aspectRatio, QSizeF fallback) {
  if (size.Height) return {size.Width.value_or(aspectRatio * *size.Height), *size.Height};
  if (size.Width) return {*size.Width, *size.Width / aspectRatio};
  return fallback;
}

QSizeF withLongerSide(double length, double aspectRatio) {
  return aspectRatio > 1 ? QSizeF(length, length / aspectRatio) : QSizeF(length * aspectRatio, length);
}

std::optional<double> positive(double length) { return length > 0 ? std::optional(length) : std::nullopt; }

}  // namespace

SizeRules::SizeRules(PartialSize min, PartialSize max, QSizeF desired) {
  // The order matters: each restriction sees the limits that were set before it.
  _min.Height = restrict(min.Height, smallestMinimum);
  _min.Width = restrict(min.Width, smallestMinimum);
  _max.Height = restrict(max.Height, smallest);
  _max.Width = restrict(max.Width, smallest);
  if (!_min.Height && desired.height() < smallest) _min.Height = restrict(positive(desired.height()), smallestMinimum);
  if (!_min.Width && desired.width() < smallest) _min.Width = restrict(positive(desired.width()), smallestMinimum);
  _desired.Height = restrict(positive(desired.height()), smallest);
  _desired.Width = restrict(positive(desired.width()), smallest);
}

std::optional<double> SizeRules::restrict(std::optional<double> length, double lowest) const {
  if (!length || !std::isfinite(*length)) return std::nullopt;
  constexpr double endless = std::numeric_limits<double>::max();
  const double lower =
      _min.Width || _min.Height ? std::min(_min.Width.value_or(endless), _min.Height.value_or(endless)) : lowest;
  const double upper =
      _max.Width || _max.Height ? std::max(_max.Width.value_or(endless), _max.Height.value_or(endless)) : largest;
  return std::max(lower, std::min(*length, upper));
}

SizeRules SizeRules::ScaledBy(double factor) const {
  SizeRules scaled = *this;
  scaled._scale *= factor;
  return scaled;
}

QSizeF SizeRules::MinDisplaySize(double aspectRatio) const {
  return complete(_min, aspectRatio, withLongerSide(smallest, aspectRatio)) * _scale;
}

QSizeF SizeRules::MaxDisplaySize(double aspectRatio, int own) const {
  return complete(_max, aspectRatio, withLongerSide(std::max(largest, own / _scale), aspectRatio)) * _scale;
}

QSizeF SizeRules::DesiredDisplaySize(double aspectRatio, std::optional<QSizeF> ideal) const {
  if (ideal && ideal->isEmpty()) ideal.reset();
  return complete(_desired, aspectRatio, ideal ? *ideal / _scale : withLongerSide(smallest, aspectRatio)) * _scale;
}

QSizeF SizeRules::ClampedDesiredSize(double aspectRatio, std::optional<QSizeF> ideal) const {
  return DesiredDisplaySize(aspectRatio, ideal)
      .boundedTo(MaxDisplaySize(aspectRatio))
      .expandedTo(MinDisplaySize(aspectRatio));
}

QSizeF ApplyAspectRatio(QSizeF size, double aspectRatio) {
  const double height = std::hypot(size.width(), size.height()) / std::hypot(aspectRatio, 1);
  return {height * aspectRatio, height};
}

int ToQuarterTurn(int degrees) { return std::clamp(degrees, -360, 360) / 90 * 90 % 360; }

}  // namespace Ivra::UI
