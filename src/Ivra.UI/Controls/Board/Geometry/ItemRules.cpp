#include "Ivra.UI/Controls/Board/Geometry/ItemRules.h"

#include "Ivra.Core/Items/ItemCapabilities.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::UI {
namespace {

std::optional<QPointF> desiredPosition(const MetadataContainer& metadata) {
  const double x = metadata.GetRelativeValue("desiredPosition.x", 1, -1);
  const double y = metadata.GetRelativeValue("desiredPosition.y", 1, -1);
  if (x >= 0 && y >= 0) return QPointF(std::min(x, 1.0), std::min(y, 1.0));

  static const QHash<QString, QPointF> keywords{
      {"topleft", {0, 0}},    {"top", {0.5, 0}},      {"topright", {1, 0}},
      {"left", {0, 0.5}},     {"center", {0.5, 0.5}}, {"right", {1, 0.5}},
      {"bottomleft", {0, 1}}, {"bottom", {0.5, 1}},   {"bottomright", {1, 1}},
  };
  const auto found = keywords.find(metadata.GetValue("desiredPosition", "").toLower());
  return found != keywords.end() ? std::optional(*found) : std::nullopt;
}

ZIndexStrategy stacking(const MetadataContainer& metadata, const Core::ItemCapabilities& item) {
  if (metadata.GetValue("table.alwaysBehind", item.AlwaysBehind)) return ZIndexStrategy::Background;
  if (metadata.GetValue("table.alwaysOnTop", item.AlwaysOnTop)) return ZIndexStrategy::Foreground;
  return ZIndexStrategy::Normal;
}

}  // namespace

ItemRules ItemRules::Read(const MetadataContainer& metadata, const Core::ItemCapabilities& item, QSizeF board) {
  const PartialSize min{metadata.TryGetValue<double>("minWidth"), metadata.TryGetValue<double>("minHeight")};
  const PartialSize max{metadata.TryGetValue<double>("maxWidth"), metadata.TryGetValue<double>("maxHeight")};
  const QSizeF desired(metadata.GetRelativeValue("desiredWidth", board.width(), 0),
                       metadata.GetRelativeValue("desiredHeight", board.height(), 0));
  return {.NoRotate = metadata.GetValue("table.noRotate", false),
          .NoScale = metadata.GetValue("table.noScale", false),
          .NoPen = metadata.GetValue("table.noPen", false),
          .Sizes = {min, max, desired},
          .DesiredPosition = desiredPosition(metadata),
          .Orientation = ToQuarterTurn(metadata.GetValue(ItemDataKeys::Orientation, 0)),
          .Stacking = stacking(metadata, item)};
}

}  // namespace Ivra::UI
