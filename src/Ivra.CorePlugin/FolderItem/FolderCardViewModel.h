#pragma once
#include <QQuickItem>

#include "Ivra.Common/UI/ItemLinkViewModel.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::CorePlugin {

/// The tile of one child.
class FolderItemLinkViewModel final : public Ivra::Common::ItemLinkViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A folder makes it.")
  /// Takes the tile, out of which the item grows.
  IVRA_COMMAND(ShowCommand, showCommand)

 public:
  FolderItemLinkViewModel(std::shared_ptr<Core::Item> item, std::function<void(QQuickItem* tile)> show);

  /// Called by the tile, so that a large folder loads only the previews that come into view.
  Q_INVOKABLE void Initialize();

 private:
  std::shared_ptr<Core::Item> _item;
  std::function<void(QQuickItem*)> _show;
};

/// What a folder's card shows of a folder. Its owner decides where a touch leads.
class FolderCardViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever shows a folder makes it.")
  IVRA_LIST(items)
  IVRA_READONLY_PROPERTY(QString, Label, label)
  /// The folders above, to which one can go back: "Products > Chairs".
  IVRA_READONLY_PROPERTY(QString, BreadCrumbTrail, breadCrumbTrail)
  IVRA_READONLY_PROPERTY(bool, HasParent, hasParent, false)
  IVRA_READONLY_PROPERTY(QColor, BackColor, backColor)
  /// So many tiles side by side make a grid of about the card's shape.
  IVRA_READONLY_PROPERTY(int, MaxElementsPerColumn, maxElementsPerColumn, 1)
  IVRA_COMMAND(BackCommand, backCommand)

 public:
  struct Ways {
    std::function<void(const std::shared_ptr<Core::Item>& child, QQuickItem* tile)> Show;
    /// Not asked where the card has no parent.
    std::function<void(const std::shared_ptr<Core::Item>& parent)> GoBack;
  };

  explicit FolderCardViewModel(Ways ways) : _ways(std::move(ways)) {}

  void SetCurrentItem(std::shared_ptr<Core::Item> folder);

  /// The width of that grid, before it is scaled to the card.
  Q_INVOKABLE static int MaxWidth(int columns) { return std::max(400, 150 * columns) + 10; }

 private:
  Ways _ways;
  std::shared_ptr<Core::Item> _current;
  LazyViewModelList<FolderItemLinkViewModel> _items;
};

}  // namespace Ivra::CorePlugin
