/*
 * Fills a universe's tile with texts and corner colors, read from its metadata at the keys that
 * the configuration names. The constructor reads everything once, so later changes to the metadata
 * don't reach the tile.
 */
#include "Ivra.UI/Pages/Start/Map/MapUniverseViewModel.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IUIService.h"

namespace Ivra::UI {
namespace {

/// On one line, since a tile has no room for more.
QString textAt(const QString& key, const MetadataContainer& data) {
  // Trims the text and makes each run of whitespace one space, so a line break between two words
  // becomes a space.
  return key.isEmpty() ? QString() : data.GetValue<QString>(key).simplified();
}

CornerDecoration cornerOf(const CornerDecorationConfig& configuration, const MetadataContainer& data) {
  const QString text = textAt(configuration.Key, data);
  const std::optional<QColor> color = text.isEmpty() ? std::nullopt : ColorHelper::Parse(configuration.Color);
  return {text, color.value_or(Resolve<IUIService>()->CurrentTheme().BaseColor)};
}

}  // namespace

MapUniverseViewModel::MapUniverseViewModel(std::shared_ptr<UniverseInfoViewModel> universe,
                                           const MetadataContainer& data, const UniversesDisplayConfig& configuration)
    : _universe(std::move(universe)),
      _title(textAt(configuration.TitleKey, data)),
      _headline(textAt(configuration.HeadlineKey, data)),
      _topLeftCorner(cornerOf(configuration.TopLeftCorner, data)),
      _topRightCorner(cornerOf(configuration.TopRightCorner, data)) {
  // Reads the member, since the parameter has been moved from. A title of nothing but spaces is
  // empty by now as well.
  if (_title.isEmpty()) _title = _universe->Name();
}

}  // namespace Ivra::UI
