#include "Ivra.Core.UI/Model/WorkspaceOrderHelper.h"

#include <cmath>
#include <ranges>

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

/// From left to right, each item goes on with the row whose last one is nearest in height: over its length, a row that
/// hands have laid may rise by more than an item.
void findRows(std::vector<Placement>& placements) {
  Framework::SafeSort(placements, [](const auto& a, const auto& b) { return a.X <=> b.X; });
  std::vector<std::vector<Placement*>> rows;
  for (Placement& next : placements) {
    const auto distance = [&](const auto& row) { return std::abs(row.back()->Y - next.Y); };
    const auto goesOn = [&](const auto& row) {
      const Placement& last = *row.back();
      return !towersOver(last, next) && !towersOver(next, last) &&
             distance(row) <= std::min(last.Height, next.Height) / 2;
    };
    auto possible = rows | std::views::filter(goesOn);
    const auto nearest = std::ranges::min_element(possible, {}, distance);
    (nearest == possible.end() ? rows.emplace_back() : *nearest).push_back(&next);
  }
  Framework::SafeSort(rows, [](const auto& a, const auto& b) { return a.front()->Y <=> b.front()->Y; });
  for (size_t i = 0; i < rows.size(); ++i)
    for (Placement* placement : rows[i]) placement->Row = static_cast<int>(i);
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
