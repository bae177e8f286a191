/*
 * Ties a board item's view to the page that was current when this was made, and passes the start
 * or failure of closing on to the attached children.
 */
#include "Ivra.UI/Items/ItemInstancePageViewModel.h"

#include "Ivra.UI/Controls/Board/Interaction/InteractionManager.h"
#include "Ivra.UI/Items/ItemInstanceViewModel.h"

namespace Ivra::UI {

// The id is read through the member, as the parameter has been moved from by then.
ItemInstancePageViewModel::ItemInstancePageViewModel(std::shared_ptr<IItemInstance> instance)
    : _instance(std::move(instance)), _id(_instance->CurrentPageId()) {}

std::shared_ptr<Ink::InkAnnotation> ItemInstancePageViewModel::Annotation() const {
  return _instance->GetOrCreatePage(_id)->Annotation();
}

void ItemInstancePageViewModel::OnChildAdded(const Child& child) {
  // Adding a child twice keeps one entry.
  if (!_children.Contains(child)) _children.Add(child);
}

void ItemInstancePageViewModel::OnClosing() const {
  // Loops over a snapshot, so that closing a child may change the collection.
  for (const Child& child : _children.Snapshot())
    if (const auto manager = child->Interaction()) manager->Close();
}

void ItemInstancePageViewModel::OnClosingFailed() const {
  for (const Child& child : _children.Snapshot())
    if (const auto manager = child->Interaction()) manager->Rest();
}

}  // namespace Ivra::UI
