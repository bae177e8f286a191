#include "Ivra.Core.UI/Model/WorkspaceOrderHelper.h"

#include <cmath>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Sdk/Board/BoardTransform.h"

namespace Ivra::Core::UI::WorkspaceOrderHelper {
namespace {

constexpr int MostRows = 5;

/// In fractions of the board.
struct Placement {
  std::shared_ptr<IItemInstance> Instance;
  double X = 0;
  double Y = 0;
  double Width = 0;
  int Row = 0;
};

double read(const QString& text, double fallback) {
  bool isNumber = false;
  const double number = text.toDouble(&isNumber);
  return isNumber && std::isfinite(number) ? number : fallback;
}

/// More lenient than the board, which also needs a size and an angle.
Placement getTransform(const std::shared_ptr<IItemInstance>& instance) {
  const QStringList groups = instance->Data().GetValue<QString>(Sdk::BoardTransform::PositionKey).split(u':');
  if (groups.size() < 4) return {.Instance = instance};
  const QStringList centre = groups[0].split(u'x');
  return {instance, read(centre[0], 0.5), read(centre.value(1), 0.5), read(groups[2], 0)};
}

/// Puts each into the nearest of so many equal rows, and gives the sum of their distances from the rows' middles.
double band(std::vector<Placement>& placements, int rows) {
  const auto [highest, lowest] = std::ranges::minmax(placements, {}, &Placement::Y);
  const double height = (lowest.Y - highest.Y) / rows;
  double spread = 0;
  for (Placement& placement : placements) {
    const auto distance = [&](int row) { return std::abs(highest.Y + height * (row + 0.5) - placement.Y); };
    placement.Row = 0;
    for (int row = 1; row < rows; ++row)
      if (distance(row) < distance(placement.Row)) placement.Row = row;
    spread += distance(placement.Row);
  }
  return spread;
}

}  // namespace

ItemInstances OrderByNaturalReadingOrder(const ItemInstances& instances) {
  if (instances.empty()) return {};
  std::vector<Placement> placements;
  double widths = 0;
  for (const auto& instance : instances) widths += placements.emplace_back(getTransform(instance)).Width;

  for (int rows = 1; rows <= MostRows; ++rows)
    if (band(placements, rows) <= widths / 2) break;
  Framework::SafeSort(placements,
                      [](const auto& a, const auto& b) { return std::tie(a.Row, a.X) <=> std::tie(b.Row, b.X); });

  ItemInstances ordered;
  for (Placement& placement : placements) ordered.push_back(std::move(placement.Instance));
  return ordered;
}

}  // namespace Ivra::Core::UI::WorkspaceOrderHelper
