#pragma once
#include <QHash>

#include "Ivra.Core/Items/Item.h"

namespace Ivra::Core {
class ResourceService;
}

namespace Ivra::Core::UI {

/// A project's items that have no file: one for each id, made when it is first asked for. Made by `MakeShared`.
class ItemPluginSource final : public Sdk::IItemSource, public std::enable_shared_from_this<ItemPluginSource> {
 public:
  explicit ItemPluginSource(std::shared_ptr<const ResourceService> resources) : _resources(std::move(resources)) {}

  const ItemRelativeOrigin& Origin() const override { return _origin; }

  /// Both give null for a kind that no plug-in has declared. Without an id there is one item for the kind.
  /// Parent and metadata may be null, and count only for an item that is new.
  std::shared_ptr<Item> GetOrCreateItem(const std::type_info& extension, const QString& id,
                                        const std::shared_ptr<Item>& parent, const MetadataContainer* metadata);
  std::shared_ptr<Item> TryFindItem(const QString& typeId, const QString& id, const std::shared_ptr<Item>& parent,
                                    const MetadataContainer* metadata);

  /// For all that have no parent, and no colour of their own.
  void SetTheme(const Theme& theme);
  void Clear() { _items.clear(); }

 private:
  std::shared_ptr<Item> getOrCreateItem(const std::shared_ptr<const Sdk::ItemExtensionInfo>& kind, const QString& id,
                                        const std::shared_ptr<Item>& parent, const MetadataContainer* metadata);

  std::shared_ptr<const ResourceService> _resources;
  ItemRelativeOrigin _origin{.Type = ItemRelativeOriginType::Plugin};
  QHash<QString, std::shared_ptr<Item>> _items;
  std::optional<Theme> _theme;
};

}  // namespace Ivra::Core::UI
