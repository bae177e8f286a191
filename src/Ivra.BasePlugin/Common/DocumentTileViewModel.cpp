#include "Ivra.BasePlugin/Common/DocumentTileViewModel.h"

#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

void DocumentTileViewModel::Load() { Safe::Forget(ShowAsync(_item)); }

void DocumentTileViewModel::Present(const Item& item) {
  ItemLinkViewModel::Present(item);
  SetIsFolder(ExtensionIcon().isEmpty() || item.TypeId() == QLatin1String(Sdk::CoreItemExtensionInfos::Folder));
  SetContentNumber(IsFolder() ? static_cast<int>(item.VisibleContent().size()) : 0);
}

void DocumentTileViewModel::Show(QQuickItem* from) {
  ClassLogger().UIAction("Show");
  Resolve<ISessionService>()->ShowItem(_item, Ivra::Common::ItemViewModelBase::ShowSourceOf(from));
}

}  // namespace Ivra::BasePlugin
