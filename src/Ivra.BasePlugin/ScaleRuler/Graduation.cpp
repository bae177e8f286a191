#include "Ivra.BasePlugin/ScaleRuler/Graduation.h"

#include <cmath>

#include "Ivra.Framework/UI/ViewModels/ValueText.h"

namespace Ivra::BasePlugin {
namespace {

constexpr double WidestUnit = 150;  // In pixels, for the unit that is labelled.
constexpr double LowestLabel = 7;
constexpr double LetterWidth = 0.22;  // Of the ruler's height.

struct Unit {
  QString Name;
  double Centimetres;
};

/// What people read a length in, whose marks are 10^power centimetres apart.
Unit UnitOf(int power) { return power < 2 ? Unit{"cm", 1} : power < 5 ? Unit{"m", 100} : Unit{"km", 100'000}; }

}  // namespace

Graduation::Graduation(double length, double width, double height) {
  if (!std::isfinite(length + width + height) || length < 1 || width < 10 || height < 3) return;
  const int power = static_cast<int>(std::floor(std::log10(length / width * WidestUnit)));
  const double mark = std::pow(10, power);
  const double pixels = width / length * mark;
  const double tenth = pixels / 10;

  for (int i = 0; i * tenth < width - 0.001; ++i) {
    const double share = i % 10 == 0 ? 0.5 : i % 5 == 0 ? 0.25 : tenth > 3 ? 1.0 / 6 : 0;
    if (share > 0) Ticks.push_back({i * tenth, share * height});
  }

  if (height / 2 < LowestLabel) return;
  const int count = static_cast<int>(length / mark * (1 + 1e-12));
  int step = pixels < 20 || count > 50 ? 5 : pixels < 30 || count > 35 ? 2 : 1;
  const Unit unit = UnitOf(power);
  const auto figure = [&](int i) {
    return Framework::UI::ValueText<double>::Of(std::round(i * mark / unit.Centimetres * 1e6) / 1e6);
  };
  // On a larger ruler the figures are larger, but the marks as close together.
  for (const int wider : {2, 5, 10, 20, 50, 100}) {
    const auto letters = double(std::max(figure(step).size() + unit.Name.size(), figure(count).size()));
    if (step * pixels < (letters + 0.5) * LetterWidth * height) step = std::max(step, wider);
  }
  for (int i = step; i < count; i += step)
    Labels.push_back({i == step ? figure(i) + unit.Name : figure(i), i * pixels});
}

}  // namespace Ivra::BasePlugin
