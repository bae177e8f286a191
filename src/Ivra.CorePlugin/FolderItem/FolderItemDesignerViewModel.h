#pragma once
#include "Ivra.CorePlugin/FolderItem/FolderCardViewModel.h"
#include "Ivra.Sdk/Editor/IItemEditorCustomView.h"

namespace Ivra::CorePlugin {

/// A folder's card on the designer surface of the universe editor: a tile offers what can be done with its item there.
class FolderItemDesignerViewModel : public Ivra::Framework::UI::ViewModelBase, public IItemEditorDesignerCustomView {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The editor makes it.")
  Q_PROPERTY(Ivra::CorePlugin::FolderCardViewModel* card READ Card CONSTANT)

 public:
  FolderCardViewModel* Card() const { return _card.get(); }
  void Initialize(const std::shared_ptr<ICoreItemEditor>& editor,
                  const std::weak_ptr<IItemEditorDesignerCustomViewHost>& host) override;

 private:
  std::shared_ptr<FolderCardViewModel> _card;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::CorePlugin
