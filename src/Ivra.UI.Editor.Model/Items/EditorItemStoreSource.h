#pragma once
#include <unordered_map>

#include "Ivra.Core/Sources/ItemStoreSourceBase.h"

namespace Ivra::UI::Editor {

/// The items of a universe that is being edited, as its settings make them and nothing else. It remembers which side
/// files each of them got, and reads parts of the universe again.
class EditorItemStoreSource final : public Core::ItemStoreSourceBase {
 public:
  explicit EditorItemStoreSource(std::shared_ptr<IIvraFolder> folder);

  const Resource::List& AttachedResources(const Item& item) const;
  /// There are relative links, so a change in one folder may show in another.
  bool HasLinks() const { return _hasLinks; }

  /// Reads the folder or file of an item again, with all that lies in it. The new item takes the old one's place.
  Task<std::shared_ptr<Item>> ReadAgainAsync(std::shared_ptr<Item> old, std::shared_ptr<IIvraStoreItem> storeItem);

 private:
  Task<std::shared_ptr<IIvraFolder>> GetRootFolderAsync() override { return TaskFromResult(_folder); }
  bool Silent() const override { return true; }
  FilePath LinkRoot() const override { return _folder->Path().Parent(); }
  void OnItemCreated(const std::shared_ptr<Item>& item) override;
  void OnResourceAttached(const std::shared_ptr<Item>& item, const std::shared_ptr<Resource>& resource) override;

  void forget(const Item& item);

  std::shared_ptr<IIvraFolder> _folder;
  std::unordered_map<const Item*, Resource::List> _attached;
  bool _hasLinks = false;
};

}  // namespace Ivra::UI::Editor
