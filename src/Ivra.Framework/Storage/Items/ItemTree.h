#pragma once
#include <QMultiHash>
#include <vector>

#include "Ivra.Framework/Storage/IIvraFolder.h"

namespace Ivra::Framework {

/// Owns items that point both up and down. A handle on any of them keeps them all, and so nothing holds itself.
/// Lives in a `std::shared_ptr`.
class ItemTree : public std::enable_shared_from_this<ItemTree> {
 public:
  /// A large tree goes a little at a time, from the event loop.
  ~ItemTree();

  /// Null for an item that lives on its own.
  static std::shared_ptr<ItemTree> Of(const IIvraStoreItem& item) {
    return std::static_pointer_cast<ItemTree>(item._tree.lock());
  }

  /// The parent is null or of this tree. It is the caller who lists the new node among the parent's children.
  template <class Node, class... Args>
  Node& Add(IIvraFolder* parent, Args&&... args) {
    IIvraStoreItem& node = *_nodes.emplace_back(std::make_unique<Node>(std::forward<Args>(args)...));
    node._tree = weak_from_this();
    node._parent = parent;
    return static_cast<Node&>(node);
  }

  /// Tells the lists of children that their indexes are out of date.
  void NoteRename() { ++_renames; }
  int Renames() const { return _renames; }

 private:
  std::vector<std::unique_ptr<IIvraStoreItem>> _nodes;
  int _renames = 0;
};

/// The children of a folder in a tree. It does not own them.
class ChildList {
 public:
  void Add(IIvraStoreItem& child) { _children.push_back(&child); }

  std::vector<std::shared_ptr<IIvraStoreItem>> All() const;
  /// Those of that name, as `IsSameName` has it, in their order.
  std::vector<std::shared_ptr<IIvraStoreItem>> Named(const QString& name, const ItemTree& tree);

 private:
  std::vector<IIvraStoreItem*> _children;
  QMultiHash<QString, size_t> _index;  // Positions by folded name; made at the first look-up.
  int _indexedRenames = 0;
};

}  // namespace Ivra::Framework
