#include "Ivra.UI/Pages/Start/Map/UniversesDisplayConfig.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/PathData.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"UniversesDisplayConfig"};

}  // namespace

std::optional<std::shared_ptr<const AreaContainer>> AreaContainerConverter::Read(const Json& json) {
  auto map = TryFromJson<AreaContainer>(json);
  if (!map) return std::nullopt;
  return std::make_shared<const AreaContainer>(*std::move(map));
}

QSet<QString> Area::Codes() const {
  QSet<QString> codes = Container ? Container->Codes() : QSet<QString>();
  if (!Code.isEmpty()) codes << Code;
  return codes;
}

QSet<QString> AreaContainer::Codes() const {
  QSet<QString> codes;
  for (const Area& area : Areas) codes |= area.Codes();
  return codes;
}

bool AreaContainer::IsValid() const {
  return BoundingBoxWidth > 0 && BoundingBoxHeight > 0 &&
         std::ranges::any_of(Areas, [](const Area& area) { return Framework::ReadPathData(area.Path).has_value(); });
}

AreaContainer ReadOutlines(AreaContainer map) {
  std::erase_if(map.Areas, [&](Area& area) {
    auto outline = Framework::ReadPathData(std::exchange(area.Path, {}));
    if (!outline) {
      logger.Error("The area \"" + area.Name + "\" (" + area.Code + ") has a damaged path, and is left out");
      return true;
    }
    area.Outline = outline->translated(map.OffsetX, map.OffsetY);
    const auto finer = std::exchange(area.Container, {});
    if (finer && finer->IsValid()) area.Container = std::make_shared<const AreaContainer>(ReadOutlines(*finer));
    return false;
  });
  return map;
}

}  // namespace Ivra::UI
