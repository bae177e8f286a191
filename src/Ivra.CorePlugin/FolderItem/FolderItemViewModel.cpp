#include "Ivra.CorePlugin/FolderItem/FolderItemViewModel.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::CorePlugin {
namespace {

bool isFolder(const Item& item) { return item.TypeId() == QLatin1String(Sdk::CoreItemExtensionInfos::Folder); }

/// The root of the tree and hidden folders are not.
bool isNavigable(const std::shared_ptr<Item>& item) { return item && item->Parent() && isFolder(*item); }

QString trailTo(const Item& folder) {
  QStringList names;
  for (auto above = folder.Parent(); isNavigable(above); above = above->Parent()) names.prepend(above->Name());
  return names.join(" > ");
}

}  // namespace

FolderItemLinkViewModel::FolderItemLinkViewModel(std::shared_ptr<Item> item, std::function<void(QQuickItem*)> show)
    : _item(std::move(item)), _show(std::move(show)) {}

void FolderItemLinkViewModel::Initialize() { Safe::Forget(ShowAsync(_item)); }

RelayCommand* FolderItemLinkViewModel::ShowCommand() {
  return GetCheckCommand<QQuickItem*>({}, [this](QQuickItem* tile) { _show(tile); });
}

RelayCommand* FolderItemViewModel::BackCommand() {
  return GetCheckCommand({}, [this] {
    const auto parent = _current->Parent();
    if (!isNavigable(parent)) return;
    ClassLogger().UIAction("GoBack", DetailsOf(*parent));
    setCurrentItem(parent);
  });
}

void FolderItemViewModel::setCurrentItem(std::shared_ptr<Item> folder) {
  _current = std::move(folder);
  Item::List children = _current->VisibleContent();
  SetLabel(_current->Name());
  SetBreadCrumbTrail(trailTo(*_current));
  SetHasParent(isNavigable(_current->Parent()));
  SetBackColor(_current->Theme().DarkDarkColor);
  SetMaxElementsPerColumn(std::max(1, static_cast<int>(std::ceil(1.15 * std::sqrt(children.size())))));
  _items.Reset(std::move(children), [self = QPointer(this)](const std::shared_ptr<Item>& child) {
    return MakeShared<FolderItemLinkViewModel>(child, [self, child](QQuickItem* tile) {
      if (self) self->show(child, tile);
    });
  });
}

void FolderItemViewModel::show(const std::shared_ptr<Item>& child, const QQuickItem* tile) {
  UIActionDetails details = DetailsOf(Instance());
  details.ShownItem = DetailsOf(*child).Item;
  ClassLogger().UIAction(isFolder(*child) ? "Navigate" : "Show", details);
  if (isFolder(*child))
    setCurrentItem(child);
  else
    Session()->ShowItem(child, ShowSourceOf(tile));
}

}  // namespace Ivra::CorePlugin
