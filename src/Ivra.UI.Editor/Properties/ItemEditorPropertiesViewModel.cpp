#include "Ivra.UI.Editor/Properties/ItemEditorPropertiesViewModel.h"

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Editor/IItemEditorCustomView.h"
#include "Ivra.UI.Editor/Items/ExtensionViewHelper.h"
#include "Ivra.UI.Editor/Items/Icon.h"

namespace Ivra::UI::Editor {

ItemEditorPropertiesViewModel::ItemEditorPropertiesViewModel(const std::shared_ptr<ItemEditor>& model)
    : _desiredSize(MakeShared<DesiredSizeEditorViewModel>(model)) {
  const auto read = [this, model = std::weak_ptr(model)] {
    const auto item = model.lock();
    if (!item) return;
    SetName(item->Name());
    SetTypeIcon(ValidIcon(item->TypeIcon()));
    SetExtensionTypeName(Res::Get("Kind." + item->ExtensionTypeName(), item->ExtensionTypeName()));
    SetIsEditable(item->IsEditable() && !item->IsLink());
  };
  read();
  _changes = model->PropertyChanged.Subscribe([read](auto) { read(); });
  SetExtensionView(CreateCustomView<IItemEditorPropertiesCustomView>(
      model->PropertiesExtensionView(), [&](auto& view) { view.Initialize(model); }, ClassLogger()));
}

}  // namespace Ivra::UI::Editor
