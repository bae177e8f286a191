#pragma once
#include "Ivra.Sdk/Editor/MetadataEditors.h"
#include "Ivra.UI.Editor.Model/Items/ItemContainerEditorBase.h"

namespace Ivra::UI::Editor {

/// The editor of one item. Its size and its rendered picture are for the designer surface, and are not stored.
class ItemEditor final : public ItemContainerEditorBase, public ICoreItemEditor {
 public:
  ItemEditor(std::weak_ptr<UniverseEditor> universe, QString resourceName)
      : ItemContainerEditorBase(std::move(universe), std::move(resourceName)) {}

  /// Null for null.
  static std::shared_ptr<ItemEditor> From(const std::shared_ptr<ICoreItemContainerEditor>& editor);

  std::shared_ptr<Core::Item> Item() const override { return EditedItem(); }
  std::shared_ptr<ItemEditor> DesignerHost() const override;

  const Sdk::ViewInfo& PropertiesExtensionView() const { return Item()->ExtensionInfo().EditorPropertiesView; }
  const Sdk::ViewInfo& DesignerExtensionView() const { return Item()->ExtensionInfo().EditorDesignerView; }

  /// The one that a view has set, else the rendered picture's, else the item's ideal size.
  QSizeF DesignerSize() const;
  void SetCustomSize(QSizeF size) override;
  /// Null until it is rendered, and where neither the item nor its content has a picture.
  const std::shared_ptr<ImageInfo>& RenderedImage() const { return _renderedImage; }
  Task<> RefreshRenderedImageAsync();

  /// Its settings "desiredWidth" and "desiredHeight": 80 to 6000 units, or 5 % to 200 %.
  std::shared_ptr<DoubleOrPercentMetadataEditor> DesiredWidth();
  std::shared_ptr<DoubleOrPercentMetadataEditor> DesiredHeight();

  bool CanMoveTo(const ItemContainerEditorBase& target) const;
  /// Up is -1. Children that are not shown are stepped over.
  bool CanMoveBy(int offset) const;
  Action CreateMoveUpAction() { return createOrderAction("up", -1); }
  Action CreateMoveDownAction() { return createOrderAction("down", 1); }

 private:
  Action createOrderAction(const QString& direction, int offset);
  std::shared_ptr<DoubleOrPercentMetadataEditor> sizeEditor(const QString& key);
  Task<std::shared_ptr<ImageInfo>> renderAsync();

  std::optional<QSizeF> _customSize;
  std::optional<QSizeF> _measuredSize;
  std::shared_ptr<ImageInfo> _renderedImage;
};

/// The children whose places the numbers tell. A link's place comes from what it leads to.
std::vector<std::shared_ptr<ItemEditor>> OrderedChildren(const ItemContainerEditorBase& container);

}  // namespace Ivra::UI::Editor
