#pragma once
#include "Ivra.Core.UI/Services/App/ProjectLife.h"

namespace Ivra::Core::UI {

/// Puts items on the board and takes them off; keeps favourites and history, with their pictures.
class BoardItems {
 public:
  using Shown = std::shared_ptr<IWorkspaceItemInstance>;
  using ShownFrom = WorkspaceItemInstance::ShownFrom;

  explicit BoardItems(const ProjectLife& life) : _life(life) {}

  /// Brings the item's instance into view, or makes one with that data. Null for an item whose "table.viewer" is
  /// "extern": that is opened with the system.
  Shown ShowItem(const std::shared_ptr<Item>& item, ShownFrom from = {}, JsonObject data = {}) const;
  Shown ShowNewItemInstance(const std::shared_ptr<Item>& item, ShownFrom from = {}, JsonObject data = {},
                            const QString& pageId = {}) const;
  Shown ShowItemInstance(const std::shared_ptr<IItemInstance>& instance, ShownFrom from = {}) const;
  /// Null where there is none.
  std::shared_ptr<IItemInstance> TryGetItemInstance(const QString& id) const;
  Task<Shown> DuplicateInstanceAndShowAsync(Shown original, ShownFrom from = {}) const;

  /// Never fails. One that goes to the history is there at once.
  Task<> CloseItemInstanceAsync(Shown shown) const;
  /// In the event loop's next turn, asks all others to close.
  void ClearWorkspace(const Shown& keep = {}) const;

  Task<> AddItemInstanceToFavoritesAsync(Shown shown) const;
  /// Null is nothing to do.
  void RemoveItemInstanceFromFavorites(std::shared_ptr<IItemInstance> instance) const;
  void RemoveItemInstanceFromHistory(std::shared_ptr<IItemInstance> instance) const;

  /// Renders one only if it has none. Null where there is nothing to draw, or no window to draw it.
  Task<std::shared_ptr<ImageInfo>> GetItemInstanceThumbnailAsync(std::shared_ptr<IItemInstance> instance) const;

 private:
  const ProjectLife& _life;
};

}  // namespace Ivra::Core::UI
