/*
 * Keeps each attached child once, however often it is added, and passes the closing of the page,
 * or its failure, on to the children that have an interaction manager.
 */
#include "Ivra.UI/Controls/Board/Instance/ItemInstancePageViewModel.h"

#include "Ivra.UI/Controls/Board/Instance/ItemInstanceViewModel.h"
#include "Ivra.UI/Controls/Board/Interaction/InteractionManager.h"

namespace Ivra::UI {

void ItemInstancePageViewModel::OnChildAdded(const Child& child) {
  if (!_children.Contains(child)) _children.Add(child);
}

void ItemInstancePageViewModel::OnClosing() const {
  // Walks a snapshot, so the loop stays valid even if closing a child alters the collection.
  for (const Child& child : _children.Snapshot())
    if (const auto manager = child->Interaction()) manager->Close();
}

void ItemInstancePageViewModel::OnClosingFailed() const {
  for (const Child& child : _children.Snapshot())
    if (const auto manager = child->Interaction()) manager->Rest();
}

}  // namespace Ivra::UI
