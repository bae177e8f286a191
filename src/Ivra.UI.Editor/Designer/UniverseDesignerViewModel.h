#pragma once
#include "Ivra.Common/UI/ItemLinkViewModel.h"
#include "Ivra.UI.Editor/Designer/ItemDesignerViewModel.h"
#include "Ivra.UI.Editor/Items/ItemCustomPreviewEditorViewModel.h"
#include "Ivra.UI.Editor/Items/SyncedViewModelList.h"

namespace Ivra::UI::Editor {

/// The tile of an item in the bottom bar.
class DesignerRootItemLinkViewModel final : public Ivra::Common::ItemLinkViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The designer surface makes it.")

 public:
  explicit DesignerRootItemLinkViewModel(std::shared_ptr<ItemEditor> model);

  /// Called by the tile: a long bar loads only the pictures that come into view.
  Q_INVOKABLE void OnLoaded();
  const std::shared_ptr<ItemEditor>& Model() const { return _model; }

 private:
  void refresh();

  std::shared_ptr<ItemEditor> _model;
  bool _isLoaded = false;
  Subscriptions _subscriptions;
};

/// The universe about as a board of the chosen size would show it, with the selected item on it.
class UniverseDesignerViewModel final : public Ivra::Framework::UI::ViewModelBase,
                                        public IItemEditorDesignerCustomViewHost {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The editor's page makes it.")
  IVRA_READONLY_PROPERTY(Ivra::Framework::Theme, Theme, theme)
  /// The screen's, in the units in which pages are laid out.
  IVRA_COMPUTED_PROPERTY(QSizeF, Size, size)
  IVRA_COMPUTED_PROPERTY(QStringList, DesignerSizes, designerSizes)
  IVRA_COMPUTED_PROPERTY(int, CurrentDesignerSize, currentDesignerSize)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, BackgroundImage, backgroundImage)
  IVRA_READONLY_PROPERTY(bool, HasBackgroundItem, hasBackgroundItem, false)
  Q_PROPERTY(Ivra::UI::Editor::ItemDesignerViewModel* backgroundItem READ BackgroundItem CONSTANT)
  Q_PROPERTY(Ivra::UI::Editor::ItemDesignerViewModel* selected READ Selected CONSTANT)
  IVRA_LIST(rootItemLinks)

 public:
  /// The universe must have been loaded.
  explicit UniverseDesignerViewModel(std::shared_ptr<UniverseEditor> universe);
  /// Called once, when it is shared: the views of kinds get to know it.
  void Start();

  const Framework::UI::ReadOnlyViewModelList<DesignerRootItemLinkViewModel>& RootItemLinks() const {
    return _rootItemLinks;
  }
  ItemDesignerViewModel* BackgroundItem() const { return _backgroundItem.get(); }
  ItemDesignerViewModel* Selected() const { return _selected.get(); }

  Q_INVOKABLE void ChooseDesignerSize(int index);
  /// `tile` is in the window.
  Q_INVOKABLE void OnLinkClicked(int index, QRectF tile);

  std::shared_ptr<ICoreItemContainerEditor> SelectedItem() const override { return _universe->SelectedItem(); }
  void ShowItemLinkActionsFlyout(QRectF tile, const std::shared_ptr<ICoreItemEditor>& link) override;

 Q_SIGNALS:
  /// Shows this menu beside that place of the window.
  void menuRequested(QRectF place, QVariantList entries);

 private:
  void onSelected();
  /// The bar and the background follow the items in the event loop's next turn.
  void scheduleUpdate();
  void update();
  void updateBackgroundImage();

  std::shared_ptr<UniverseEditor> _universe;
  std::shared_ptr<ItemDesignerViewModel> _backgroundItem = MakeShared<ItemDesignerViewModel>();
  std::shared_ptr<ItemDesignerViewModel> _selected = MakeShared<ItemDesignerViewModel>();
  std::shared_ptr<ItemCustomPreviewEditorViewModel> _currentItemLink;
  SyncedViewModelList<std::shared_ptr<ItemEditor>, DesignerRootItemLinkViewModel> _rootItemLinks{
      [](const std::shared_ptr<ItemEditor>& editor) { return MakeShared<DesignerRootItemLinkViewModel>(editor); }};
  bool _isOutdated = false;
  Subscriptions _children;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI::Editor
