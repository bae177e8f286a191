#include "Ivra.UI.Editor.Model/Items/ItemsSelection.h"

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::UI::Editor {
namespace {

constexpr Logger logger{"ItemsSelection"};

}  // namespace

void ItemsSelection::Add(Element editor) {
  if (!_items.Contains(editor)) change([&] { _items.Add(editor); });
}

void ItemsSelection::Remove(const Element& editor) {
  change([&] { _items.Remove(editor); });
}

void ItemsSelection::SetSingle(const Element& editor) {
  if (editor == Single() && (editor || Count() == 0)) return;
  change([&] {
    if (!editor) return _items.Clear();
    _items.RemoveAll([&](const Element& other) { return other != editor; });
    if (_items.IsEmpty()) _items.Add(editor);
  });
}

void ItemsSelection::change(const std::function<void()>& change) {
  const Element before = Single();
  change();
  if (before == Single()) return;
  if (Single()) logger.Info("Select single item '" + Single()->ToString() + "'");
  for (const char* name : {"Single", "SingleIsFolder"}) notifySubscribers(name);
}

}  // namespace Ivra::UI::Editor
