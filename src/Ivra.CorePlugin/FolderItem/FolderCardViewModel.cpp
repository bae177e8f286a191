#include "Ivra.CorePlugin/FolderItem/FolderCardViewModel.h"

#include <QPointer>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::CorePlugin {
namespace {

/// The root of the tree and hidden folders are not.
bool isNavigable(const std::shared_ptr<Item>& item) {
  return item && item->Parent() && item->TypeId() == QLatin1String(Sdk::CoreItemExtensionInfos::Folder);
}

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

RelayCommand* FolderCardViewModel::BackCommand() {
  return GetCheckCommand({}, [this] {
    if (const auto parent = _current->Parent(); isNavigable(parent)) _ways.GoBack(parent);
  });
}

void FolderCardViewModel::SetCurrentItem(std::shared_ptr<Item> folder) {
  _current = std::move(folder);
  Item::List children = _current->VisibleContent();
  SetLabel(_current->Name());
  SetBreadCrumbTrail(trailTo(*_current));
  SetHasParent(isNavigable(_current->Parent()));
  SetBackColor(_current->Theme().DarkDarkColor);
  SetMaxElementsPerColumn(std::max(1, static_cast<int>(std::ceil(1.15 * std::sqrt(children.size())))));
  _items.Reset(std::move(children), [self = QPointer(this)](const std::shared_ptr<Item>& child) {
    return MakeShared<FolderItemLinkViewModel>(child, [self, child](QQuickItem* tile) {
      if (self) self->_ways.Show(child, tile);
    });
  });
}

}  // namespace Ivra::CorePlugin
