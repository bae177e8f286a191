/*
 * Copies an item's state into the properties of one row, at the start and whenever the item or its
 * list of children changes.
 */
#include "Ivra.UI.Editor/Items/ItemTreeViewModel.h"

#include "Ivra.UI.Editor/Items/Icon.h"

namespace Ivra::UI::Editor {

ItemTreeViewModel::ItemTreeViewModel(ItemsSelection::Element model, int depth) : _model(std::move(model)) {
  SetDepth(depth);
  read();
  _subscriptions += _model->PropertyChanged.Subscribe([this](auto) { read(); });
  _subscriptions += _model->Children().CollectionChanged.Subscribe([this](const auto&) { read(); });
}

void ItemTreeViewModel::read() {
  SetName(_model->Name());
  SetIcon(ValidIcon(_model->TypeIcon()));
  SetHasChildren(!_model->Children().IsEmpty());
  SetIsEditable(_model->IsEditable());
  // The root has no parent and so doesn't count as hidden, whatever `IsVisible` says.
  SetIsHidden(_model->ParentEditor() && !_model->IsVisible());
}

}  // namespace Ivra::UI::Editor
