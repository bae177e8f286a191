#pragma once
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Storage/IIvraStoreItem.h"

namespace Ivra::UI::Editor {

/// A file or folder of a "_designer" folder: what a new item in the folder around that may start as.
class ItemTemplate {
 public:
  /// Keeps the folder, from which the item inherits.
  ItemTemplate(std::shared_ptr<Item> folder, std::shared_ptr<Item> item)
      : _folder(std::move(folder)), _item(std::move(item)) {}

  /// What a new item is copied from.
  std::shared_ptr<IIvraStoreItem> StoreItem() const;
  /// By "designer.template.name.fr" in the user's language; else the first such name; else its file's.
  QString LocalizedFriendlyName() const;
  /// As `ItemContainerEditorBase::TypeIcon`.
  QString GlyphOrPath() const;

 private:
  std::shared_ptr<Item> _folder;
  std::shared_ptr<Item> _item;
};

QString GlyphOrPathOf(const Item& item);

}  // namespace Ivra::UI::Editor
