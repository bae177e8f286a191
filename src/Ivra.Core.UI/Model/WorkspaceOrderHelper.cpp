#include "Ivra.Core.UI/Model/WorkspaceOrderHelper.h"

#include <cmath>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Sdk/Board/BoardTransform.h"

namespace Ivra::Core::UI::WorkspaceOrderHelper {
namespace {

/// In fractions of what the instances lie on.
struct Placement {
  std::shared_ptr<IItemInstance> Instance;
  double X = 0;
  double Y = 0;
  double Width = 0;
  double Height = 0;
  int Row = 0;
};

double read(const QString& text, double fallback) {
  bool isNumber = false;
  const double number = text.toDouble(&isNumber);
  return isNumber && std::isfinite(number) ? number : fallback;
}

/// More lenient than the board, which also needs a size and an angle.
Placement getTransform(const std::shared_ptr<IItemInstance>& instance, double parentRatio) {
  const auto position = instance->Data().GetValue<QString>(Sdk::BoardTransform::PositionKey);
  const QStringList groups = position.split(u':');
  if (groups.size() < 4) return {.Instance = instance};
  const QStringList centre = groups[0].split(u'x');
  const double width = read(groups[2], 0);
  const auto record = Sdk::BoardTransform::TryDeserialize(position);
  const double height = width * parentRatio * (record ? record->Height / record->Width : 1);
  return {instance, read(centre[0], 0.5), read(centre.value(1), 0.5), width, height};
}

/// Whether it is as high as several rows of the others.
bool towersOver(const Placement& placement, const Placement& other) { return placement.Height > other.Height * 1.5; }

/// Leaves the rows in their order. A row goes on as long as the next item's middle lies less than half an item lower.
void findRows(std::vector<Placement>& placements) {
  Framework::SafeSort(placements, [](const auto& a, const auto& b) { return a.Y <=> b.Y; });
  Placement first = placements.front();
  for (Placement& next : placements) {
    const bool isLower = next.Y - first.Y > std::min(first.Height, next.Height) / 2;
    next.Row = first.Row + (isLower ? 1 : 0);
    if (isLower || towersOver(first, next)) first = next;
  }
}

/// What is as high as several rows does not part them: it is read before them, or after all that end on its left.
/// Beside a single row, it belongs to that. `others` are sorted by their rows, and from right to left within each.
int rowBeside(const Placement& tall, const std::vector<Placement>& others) {
  std::optional<int> row;
  int rowsOnItsLeft = 0;
  for (const Placement& other : others) {
    if (!towersOver(tall, other) || other.Y < tall.Y - tall.Height / 2) continue;
    if (rowsOnItsLeft < 2 && other.Y > tall.Y + tall.Height / 2) break;
    if (other.X > tall.X - tall.Width / 2) return row.value_or(other.Row);
    if (row != other.Row) ++rowsOnItsLeft;
    row = other.Row;
  }
  return row.value_or(tall.Row);
}

}  // namespace

ItemInstances OrderByNaturalReadingOrder(const ItemInstances& instances, double parentRatio) {
  if (instances.empty()) return {};
  std::vector<Placement> placements;
  for (const auto& instance : instances) placements.push_back(getTransform(instance, parentRatio));
  findRows(placements);
  Framework::SafeSort(placements,
                      [](const auto& a, const auto& b) { return std::tie(a.Row, b.X) <=> std::tie(b.Row, a.X); });
  std::vector<Placement> ordered = placements;
  for (Placement& placement : ordered) placement.Row = rowBeside(placement, placements);
  Framework::SafeSort(ordered,
                      [](const auto& a, const auto& b) { return std::tie(a.Row, a.X) <=> std::tie(b.Row, b.X); });

  ItemInstances result;
  for (Placement& placement : ordered) result.push_back(std::move(placement.Instance));
  return result;
}

}  // namespace Ivra::Core::UI::WorkspaceOrderHelper
