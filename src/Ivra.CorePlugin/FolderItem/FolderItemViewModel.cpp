#include "Ivra.CorePlugin/FolderItem/FolderItemViewModel.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Items/Item.h"

namespace Ivra::CorePlugin {

void FolderItemViewModel::OnInitialize() {
  const auto goBack = [this](const std::shared_ptr<Item>& parent) {
    ClassLogger().UIAction("GoBack", DetailsOf(*parent));
    Card()->SetCurrentItem(parent);
  };
  SetCard(Own(MakeShared<FolderCardViewModel>(FolderCardViewModel::Ways{
      .Show = [this](const auto& child, const QQuickItem* tile) { show(child, tile); }, .GoBack = goBack})));
  Card()->SetCurrentItem(Instance().Item());
}

void FolderItemViewModel::show(const std::shared_ptr<Item>& child, const QQuickItem* tile) {
  const bool isFolder = child->TypeId() == QLatin1String(Sdk::CoreItemExtensionInfos::Folder);
  UIActionDetails details = DetailsOf(Instance());
  details.ShownItem = DetailsOf(*child).Item;
  ClassLogger().UIAction(isFolder ? "Navigate" : "Show", details);
  if (isFolder)
    Card()->SetCurrentItem(child);
  else
    Session()->ShowItem(child, ShowSourceOf(tile));
}

}  // namespace Ivra::CorePlugin
