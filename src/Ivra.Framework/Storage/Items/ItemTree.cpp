#include "Ivra.Framework/Storage/Items/ItemTree.h"

#include "Ivra.Framework/Storage/FindByName.h"

namespace Ivra::Framework {
namespace {

using Nodes = std::vector<std::unique_ptr<IIvraStoreItem>>;

void destroyGradually(std::shared_ptr<Nodes> nodes) {
  constexpr size_t step = 2000;
  nodes->resize(nodes->size() - std::min(step, nodes->size()));
  if (!nodes->empty()) PostHome([nodes] { destroyGradually(nodes); });
}

}  // namespace

ItemTree::~ItemTree() { destroyGradually(std::make_shared<Nodes>(std::move(_nodes))); }

std::vector<std::shared_ptr<IIvraStoreItem>> ChildList::All() const {
  std::vector<std::shared_ptr<IIvraStoreItem>> handles;
  handles.reserve(_children.size());
  for (IIvraStoreItem* child : _children) handles.push_back(child->shared_from_this());
  return handles;
}

std::vector<std::shared_ptr<IIvraStoreItem>> ChildList::Named(const QString& name, const ItemTree& tree) {
  if (std::exchange(_indexedRenames, tree.Renames()) != tree.Renames()) _index.clear();
  for (size_t next = _index.size(); next < _children.size(); ++next)
    _index.insert(FoldedName(_children[next]->Name()), next);

  QList<size_t> positions = _index.values(FoldedName(name));
  std::ranges::sort(positions);
  std::vector<std::shared_ptr<IIvraStoreItem>> handles;
  for (const size_t position : positions) handles.push_back(_children[position]->shared_from_this());
  return handles;
}

}  // namespace Ivra::Framework
