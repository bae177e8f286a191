#include "Ivra.UI.Editor/Properties/ItemPropertiesViewModel.h"

#include "Ivra.UI.Editor/Properties/ItemEditorPropertiesViewModel.h"
#include "Ivra.UI.Editor/Properties/RootItemEditorPropertiesViewModel.h"

namespace Ivra::UI::Editor {

ItemPropertiesViewModel::ItemPropertiesViewModel(std::shared_ptr<UniverseEditor> universe)
    : _universe(std::move(universe)) {
  onSelected();
  _selection = _universe->SelectedItems()->PropertyChanged.Subscribe([this](std::string_view name) {
    if (name == "Single") onSelected();
  });
}

void ItemPropertiesViewModel::onSelected() {
  const auto selected = _universe->SelectedItems()->Single();
  if (const auto root = std::dynamic_pointer_cast<RootItemEditor>(selected))
    SetSelected({RootItemEditorPropertiesViewModel::View, MakeShared<RootItemEditorPropertiesViewModel>(root)});
  else if (const auto item = ItemEditor::From(selected))
    SetSelected({ItemEditorPropertiesViewModel::View, MakeShared<ItemEditorPropertiesViewModel>(item)});
  else
    SetSelected({});
}

}  // namespace Ivra::UI::Editor
