#include "Ivra.BasePlugin/ScaleRuler/Graduation.h"

#include <cmath>

#include "Ivra.Framework/UI/ViewModels/ValueText.h"

namespace Ivra::BasePlugin {
namespace {

constexpr double WidestUnit = 150;  // In pixels, for the unit that is labelled.
constexpr double LowestLabel = 7;

struct Unit {
  const char* Name;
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
  const int step = pixels < 20 || count > 50 ? 5 : pixels < 30 || count > 35 ? 2 : 1;
  const Unit unit = UnitOf(power);
  for (int i = step; i < count; i += step) {
    const double value = std::round(i * mark / unit.Centimetres * 1e6) / 1e6;
    Labels.push_back({Framework::UI::ValueText<double>::Of(value) + (i == step ? unit.Name : ""), i * pixels});
  }
}

}  // namespace Ivra::BasePlugin
