#pragma once
#include <QString>
#include <memory>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"

namespace Ivra::Core {
class Item;
struct ItemRelativeOrigin;
}  // namespace Ivra::Core

namespace Ivra::Sdk {

/// Sets items up and owns them. The items know their source weakly.
class IItemSource {
 public:
  virtual ~IItemSource() = default;
  virtual const Core::ItemRelativeOrigin& Origin() const = 0;

  /// What `Item::TryFindRelativeItem` finds. Only sources that mirror a folder tree find anything.
  virtual std::shared_ptr<Core::Item> TryFindRelativeItem(const Core::Item& /*from*/, const QString& /*path*/,
                                                          bool /*lookEverywhere*/) const {
    return nullptr;
  }
};

/// Brings an item's file into being when the item is first loaded: a copy, a download, a capture.
class IItemLoader {
 public:
  virtual ~IItemLoader() = default;
  /// Called when the item is first needed, and again only if this gave up because the token in `progress` had stopped.
  virtual Task<> LoadAsync(std::shared_ptr<Core::Item> item, ItemProgressInfo progress) = 0;
};

}  // namespace Ivra::Sdk
