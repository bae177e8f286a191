#include "Ivra.UI/Controls/Board/Geometry/OlderRecords.h"

#include <algorithm>

#include "Ivra.UI/Controls/Board/Geometry/Placement.h"

namespace Ivra::UI {

QSizeF HomeOf(const std::vector<Sdk::BoardTransform>& records, QSizeF board) {
  if (records.empty()) return board;
  std::vector<double> widths, leastWidths, leastHeights;
  const auto leastFor = [](double length, double center) {  // To hold all of it. Some hang over an edge.
    return length / 2 / std::clamp(std::min(center, 1 - center), 0.1, 0.5);
  };
  for (const Sdk::BoardTransform& record : records) {
    const QSizeF around = Placement{{}, {record.Width, record.Height}, record.Angle}.Around().size();
    widths.push_back(record.Width / record.RelativeWidthToParent);
    leastWidths.push_back(leastFor(around.width(), record.X));
    leastHeights.push_back(leastFor(around.height(), record.Y));
  }
  for (auto* values : {&widths, &leastWidths, &leastHeights}) std::ranges::sort(*values);
  const double width = widths[widths.size() / 2];
  const size_t most = (records.size() - 1) * 3 / 4;
  const QSizeF least(leastWidths[most], leastHeights[most]);

  // Most screens are 16:9, and one that is as wide as others are high stands upright.
  const QSizeF usual(width, width * (std::lround(width) % 1080 == 0 ? 16.0 / 9 : 9.0 / 16));
  const bool mayBeHere = board.height() > usual.height() - 1 || least.boundedTo(board) == least;
  return qFuzzyCompare(width, board.width()) && mayBeHere ? board : usual.expandedTo(least);
}

}  // namespace Ivra::UI
