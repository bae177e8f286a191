#pragma once
#include "Ivra.Sdk/Settings/ISettings.h"

/// Where street maps come from. Without an address there are none.
namespace Ivra::CatalogPlugin::MapSettings {

/// "https://tiles.example.com/{z}/{x}/{y}.png?key=…"
constexpr Sdk::Setting<QString> Tiles{u"kova.map.tiles", ""};
/// Whom the map names as its source. Most providers demand it.
constexpr Sdk::Setting<QString> Attribution{u"kova.map.attribution", ""};
/// The deepest level that the server has.
constexpr Sdk::Setting<int> MaxZoom{u"kova.map.maxZoom", 19};

}  // namespace Ivra::CatalogPlugin::MapSettings
