#include "Ivra.CatalogPlugin/CatalogFiltersPlugin.h"

#include "Ivra.CatalogPlugin/Map/TileService.h"
#include "Ivra.CatalogPlugin/Results/CatalogExtension.h"
#include "Ivra.CatalogPlugin/Results/CatalogViewModel.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"

namespace Ivra::CatalogPlugin {

void CatalogFiltersPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "CatalogFilter";
  kind.Icon = Glyphs::Search;
  kind.Preview = "qrc:/Ivra/CatalogPlugin/Assets/CatalogPreview.svg";
  kind.SetExtension<CatalogExtension, CatalogViewModel>("qrc:/Ivra/CatalogPlugin/Results/CatalogView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"filters", "apartments", "search"});
  kind.RegisterStoreMetadata("catalog", ResourceStoreType::File, {"catalog.csv"});
  kind.RegisterStoreMetadata("list", ResourceStoreType::File, {"list.csv"});
  kind.Cache = Resolve<TileService>();
}

}  // namespace Ivra::CatalogPlugin
