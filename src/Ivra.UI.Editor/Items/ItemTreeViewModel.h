#pragma once
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.UI.Editor.Model/Items/ItemsSelection.h"

namespace Ivra::UI::Editor {

/// One row of the tree.
class ItemTreeViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The tree makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QString, Icon, icon)
  /// 0 is the universe itself.
  IVRA_READONLY_PROPERTY(int, Depth, depth)
  IVRA_READONLY_PROPERTY(bool, HasChildren, hasChildren, false)
  /// Nothing inside a packed item or behind a link can be changed.
  IVRA_READONLY_PROPERTY(bool, IsEditable, isEditable, true)
  /// A project doesn't list it.
  IVRA_READONLY_PROPERTY(bool, IsHidden, isHidden, false)
  IVRA_PROPERTY(bool, IsOpen, isOpen, false)
  IVRA_PROPERTY(bool, IsSelected, isSelected, false)

 public:
  ItemTreeViewModel(ItemsSelection::Element model, int depth);

  const ItemsSelection::Element& Model() const { return _model; }

 private:
  void read();

  ItemsSelection::Element _model;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI::Editor
