#include "Ivra.Core.UI/Model/WorkspaceOrderHelper.h"

#include <QRectF>
#include <cmath>
#include <map>
#include <span>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Sdk/Board/BoardTransform.h"

namespace Ivra::Core::UI::WorkspaceOrderHelper {
namespace {

struct Placement {
  std::shared_ptr<IItemInstance> Instance;
  QRectF Place{-1, 0, 0, 0};  // In fractions of what the instances lie on.
  /// The tops of all that a reader passes on the way to it, and its own.
  std::vector<double> Way;
  bool EndsRow = true;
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
  const double width = std::fmax(read(groups[2], 0), 0);
  const auto record = Sdk::BoardTransform::TryDeserialize(position);
  const double height = width * parentRatio * (record ? record->Height / record->Width : 1);
  const double left = read(centre[0], 0.5) - width / 2, top = read(centre.value(1), 0.5) - height / 2;
  return {.Instance = instance, .Place = {left, top, width, height}};
}

/// Level lines across the board, and as many above and below it. Each knows what it has met last, from the left.
using Lines = std::vector<Placement*>;
constexpr int LinesPerBoard = 400;

std::span<Placement*> linesThrough(const QRectF& place, Lines& lines) {
  const auto lineAt = [](double y) { return static_cast<size_t>(std::fmin(std::fmax(y + 1, 0), 3) * LinesPerBoard); };
  const size_t first = lineAt(place.top());
  return std::span(lines).subspan(first, lineAt(place.bottom()) - first + 1);
}

/// Its neighbours on the left. Hands lay no straight rows: two fifths of the lower one's height side by side will do.
std::vector<Placement*> leftOf(const QRectF& place, Lines& lines) {
  std::map<Placement*, int> shared;
  for (Placement* left : linesThrough(place, lines))
    if (left) ++shared[left];
  std::vector<Placement*> neighbours;
  for (const auto& [left, count] : shared)
    if (count > std::min(left->Place.height(), place.height()) * LinesPerBoard * 2 / 5) neighbours.push_back(left);
  return neighbours;
}

/// Down to whatever lies under it, or to the end.
QRectF withRoomBelow(QRectF place, const std::vector<Placement>& others) {
  QRectF room(place.bottomLeft(), QPointF(place.right(), 2));
  for (const Placement& other : others)
    if (room.intersects(other.Place)) room.setBottom(other.Place.top());
  place.setBottom(std::max(place.bottom(), room.bottom()));
  return place;
}

/// A board is read like a tree. What has nothing on its left begins a row. All else goes on from its neighbour on the
/// left, or the last one of several: a photo beside two rows comes after both. What goes on from the same neighbour is
/// read from top to bottom, each with all that follows it: beside a photo, row by row.
/// Expects the placements from left to right.
void findWays(std::vector<Placement>& placements) {
  Lines lines(3 * LinesPerBoard + 1);
  for (Placement& next : placements) {
    std::vector<Placement*> neighbours = leftOf(next.Place, lines);
    // A plan beside a list of several rows comes after the whole list, also where that is longer.
    if (std::ranges::count_if(neighbours, &Placement::EndsRow) > 1) {
      next.Place = withRoomBelow(next.Place, placements);
      neighbours = leftOf(next.Place, lines);
    }
    for (Placement* left : neighbours) {
      next.Way = std::max(next.Way, left->Way);
      left->EndsRow = false;
    }
    next.Way.push_back(next.Place.top());
    std::ranges::fill(linesThrough(next.Place, lines), &next);
  }
}

}  // namespace

ItemInstances OrderByNaturalReadingOrder(const ItemInstances& instances, double parentRatio) {
  std::vector<Placement> placements;
  for (const auto& instance : instances) placements.push_back(getTransform(instance, parentRatio));
  Framework::SafeSort(placements, [](const auto& a, const auto& b) { return a.Place.left() <=> b.Place.left(); });
  findWays(placements);
  Framework::SafeSort(placements, [](const auto& a, const auto& b) { return a.Way <=> b.Way; });

  ItemInstances result;
  for (Placement& placement : placements) result.push_back(std::move(placement.Instance));
  return result;
}

}  // namespace Ivra::Core::UI::WorkspaceOrderHelper
