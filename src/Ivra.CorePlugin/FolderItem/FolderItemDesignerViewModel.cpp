#include "Ivra.CorePlugin/FolderItem/FolderItemDesignerViewModel.h"

#include "Ivra.Core/Items/Item.h"

namespace Ivra::CorePlugin {

void FolderItemDesignerViewModel::Initialize(const std::shared_ptr<ICoreItemEditor>& editor,
                                             const std::weak_ptr<IItemEditorDesignerCustomViewHost>& host) {
  const std::weak_ptr weak = editor;
  const auto showActions = [weak, host](const std::shared_ptr<Item>& child, const QQuickItem* tile) {
    const auto folder = weak.lock();
    const auto universe = folder ? folder->Universe() : nullptr;
    const auto surface = host.lock();
    const auto link = universe ? universe->GetItemEditor(*child) : nullptr;
    if (surface && link) surface->ShowItemLinkActionsFlyout(tile->mapRectToScene(tile->boundingRect()), link);
  };
  const auto selectParent = [weak](const auto&) {
    const auto folder = weak.lock();
    if (const auto universe = folder ? folder->Universe() : nullptr) universe->SetSelectedItem(folder->Parent());
  };
  _card = MakeShared<FolderCardViewModel>(FolderCardViewModel::Ways{.Show = showActions, .GoBack = selectParent});

  const auto read = [this, weak] {
    if (const auto folder = weak.lock()) _card->SetCurrentItem(folder->Item());
  };
  read();
  _subscriptions += editor->MetadataTextChanged.Subscribe(read);  // Raised whenever the item was read again.
  _subscriptions += editor->PreviewReset.Subscribe(read);         // Also after a change further down.
}

}  // namespace Ivra::CorePlugin
