#pragma once
#include "Ivra.UI.Editor.Model/Items/ItemContainerEditorBase.h"

namespace Ivra::UI::Editor {

/// Editors that are selected, or dragged, in the order in which they came. It tells when "Single" changes.
class ItemsSelection final : public Framework::ObservableObject {
 public:
  using Element = std::shared_ptr<ItemContainerEditorBase>;

  const ObservableCollection<Element>& Items() const { return _items; }
  qsizetype Count() const { return _items.Count(); }
  void Add(Element editor);
  void Remove(const Element& editor);

  /// Null unless there is exactly one.
  Element Single() const { return Count() == 1 ? _items[0] : nullptr; }
  /// Makes it the only one; null empties the selection.
  void SetSingle(const Element& editor);
  bool SingleIsFolder() const { return Single() && Single()->IsFolder(); }

  /// Both are for all that are selected now. What lies in another of them goes with that.
  ItemContainerEditorBase::Action CreateDeleteAction() const;
  ItemContainerEditorBase::Action CreateMoveAction(const Element& target) const;

 private:
  void change(const std::function<void()>& change);

  ObservableCollection<Element> _items;
};

}  // namespace Ivra::UI::Editor
