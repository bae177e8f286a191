/*
 * Flattens the open folders of the universe into one list of rows, and handles selecting and
 * dragging on them. `_open` decides whose children are listed: `update` walks the tree by it, and
 * the synced list gets its row view-models from `makeRow`. Selecting goes through the universe:
 * `Select` only sets it there, and `onSelected` then opens the folders around the item and marks
 * its row. A drag over the rows leaves its target in `TargetRow`, which the drop reads.
 */
#include "Ivra.UI.Editor/Items/ItemsTreeViewModel.h"

#include "Ivra.Framework/Core/Async/HomeThread.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"

namespace Ivra::UI::Editor {

ItemsTreeViewModel::ItemsTreeViewModel(std::shared_ptr<UniverseEditor> universe, std::shared_ptr<ItemCommands> commands)
    : _universe(std::move(universe)), _commands(std::move(commands)) {
  // The root starts open, so its children are listed at once. The rows have to exist before
  // `onSelected` looks for one.
  _open.insert(_universe->RootItem());
  update();
  onSelected();
  _selection = _universe->SelectedItems()->PropertyChanged.Subscribe([this](std::string_view name) {
    if (name == "Single") onSelected();
  });
}

// What is open.

std::shared_ptr<ItemTreeViewModel> ItemsTreeViewModel::makeRow(const Row& row) {
  const auto made = MakeShared<ItemTreeViewModel>(row.first, row.second);
  // Whether it is open is kept in `_open`, not in the row, so a folder whose row went away comes
  // back as it was.
  made->SetIsOpen(_open.contains(row.first));
  made->SetIsSelected(_universe->SelectedItems()->Single() == row.first);
  return made;
}

void ItemsTreeViewModel::scheduleUpdate() {
  // Several changes in a row post one update: the flag stays true until `update` clears it.
  if (std::exchange(_isOutdated, true)) return;
  // The weak pointer lets the tree be destroyed while the update is still waiting.
  Framework::PostHome([self = WeakFrom(this)] {
    if (const auto tree = self.lock()) tree->update();
  });
}

void ItemsTreeViewModel::update() {
  _isOutdated = false;
  // Only open folders are watched, and the walk below finds out anew which these are.
  _folders.Clear();
  // `pending` is a stack of items still to visit, each with its depth. The loop also ends at a
  // null item, so a missing root gives an empty list.
  std::vector<Row> rows, pending{{_universe->RootItem(), 0}};
  while (!pending.empty() && pending.back().first) {
    const Row row = std::move(pending.back());
    pending.pop_back();
    rows.push_back(row);
    if (!_open.contains(row.first)) continue;
    _folders += row.first->Children().CollectionChanged.Subscribe([this](const auto&) { scheduleUpdate(); });
    const auto children = row.first->ChildEditors();
    // Pushed in reverse because the last one is taken first: for children A and B, A is visited
    // with all that is open in it, and then B.
    for (auto child = children.rbegin(); child != children.rend(); ++child)
      pending.emplace_back(*child, row.second + 1);
  }
  _rows.Show(rows);
  // Rows above the selected one may have come or gone, so its place is looked up again.
  SetSelectedRow(rowOf(_universe->SelectedItems()->Single()));
}

// Gives null for -1, too, so `SelectedRow` and `TargetRow` can be passed unchecked.
ItemsTreeViewModel::Element ItemsTreeViewModel::editorAt(int row) const {
  const auto& models = _rows.Models();
  return row >= 0 && row < std::ssize(models) ? models[row].first : nullptr;
}

// An item inside a closed folder has no row and gives -1, as null does.
int ItemsTreeViewModel::rowOf(const Element& editor) const {
  const auto& models = _rows.Models();
  const auto found = std::ranges::find(models, editor, &Row::first);
  return !editor || found == models.end() ? -1 : static_cast<int>(found - models.begin());
}

void ItemsTreeViewModel::Toggle(int row) {
  const Element editor = editorAt(row);
  if (!editor) return;
  // `erase` returns 0 if the folder was closed, and then it is to be opened.
  const bool isOpen = _open.erase(editor) == 0;
  if (isOpen) _open.insert(editor);
  // The row is told directly, since `makeRow` reads `_open` only when a row is made.
  _rows[row]->SetIsOpen(isOpen);
  update();
}

void ItemsTreeViewModel::OpenSelected(bool open) {
  const Element editor = editorAt(SelectedRow());
  // Toggles only if the state differs, so that opening an open folder doesn't close it.
  if (editor && !editor->Children().IsEmpty() && _open.contains(editor) != open) Toggle(SelectedRow());
}

// What is selected.

void ItemsTreeViewModel::onSelected() {
  const Element selected = _universe->SelectedItems()->Single();
  // `SelectedRow` still names the former row until it is set below, so the old mark is removed
  // before rows move.
  if (const int row = SelectedRow(); row >= 0 && row < _rows.Count()) _rows[row]->SetIsSelected(false);
  if (selected && selected->ParentEditor()) {
    // Starts from the parent, so a selected folder doesn't open itself.
    for (const Element& folder : selected->ParentEditor()->BreadCrumb())
      if (_open.insert(folder).second) {
        // Marked here and updated below without posting, because the item's row has to exist
        // before it is looked up.
        _isOutdated = true;
        if (const int row = rowOf(folder); row >= 0) _rows[row]->SetIsOpen(true);
      }
  }
  if (_isOutdated) update();
  SetSelectedRow(rowOf(selected));
  if (SelectedRow() < 0) return;
  _rows[SelectedRow()]->SetIsSelected(true);
  Q_EMIT rowSelected(SelectedRow());
}

void ItemsTreeViewModel::Select(int row) {
  if (const Element editor = editorAt(row)) _universe->SetSelectedItem(editor);
}

// The commands act on the selected item, so the row has to be selected before they are asked for
// their entries.
QVariantList ItemsTreeViewModel::MenuEntries(int row) {
  Select(row);
  return _commands->MenuEntries();
}

// What is dragged.

bool ItemsTreeViewModel::Lift(int row) {
  const auto item = ItemEditor::From(editorAt(row));
  if (!item || !item->IsEditable() || item->IsLink()) return false;
  _universe->SetDraggedItem(item);
  return true;
}

void ItemsTreeViewModel::DragOver(int row) {
  const auto dragged = ItemEditor::From(_universe->DraggedItem());
  const Element target = editorAt(row);
  // -1 tells that nothing would be moved here, and `Drop` then does nothing.
  SetTargetRow(dragged && target && target->IsFolder() && dragged->CanMoveTo(*target) ? row : -1);
}

void ItemsTreeViewModel::Drop() {
  // Both are read before `CancelDrag`, which clears them.
  const Element dragged = ItemContainerEditorBase::From(_universe->DraggedItem()), target = editorAt(TargetRow());
  CancelDrag();
  if (!dragged || !target) return;
  // Captures copies, as the move may still run after this call has returned.
  const auto move = [commands = _commands, dragged, target] { return commands->MoveToAsync(dragged, target); };
  Safe::Forget("Drop", Resolve<ITaskService>()->CheckAsync(move));
}

void ItemsTreeViewModel::CancelDrag() {
  _universe->SetDraggedItem(nullptr);
  SetTargetRow(-1);
}

void ItemsTreeViewModel::DragFilesOver(int row) {
  Element target = editorAt(row);
  // Over a file, the folder around it is the target: a file in folder A highlights the row of A.
  if (target && !target->IsFolder()) target = target->ParentEditor();
  SetTargetRow(target && target->AreChildrenEditable() ? rowOf(target) : -1);
}

void ItemsTreeViewModel::DropFiles(const QList<QUrl>& files) {
  // Read before the row is reset. Addresses that aren't local files are skipped, and if none is
  // left nothing is started.
  const Element target = editorAt(TargetRow());
  SetTargetRow(-1);
  std::vector<FilePath> paths;
  for (const QUrl& file : files)
    if (file.isLocalFile()) paths.push_back(FilePath::FromUrl(file));
  if (!target || paths.empty()) return;
  const auto add = [commands = _commands, target, paths] { return commands->AddFilesAsync(target, paths); };
  Safe::Forget("DropFiles", Resolve<ITaskService>()->CheckAsync(add));
}

}  // namespace Ivra::UI::Editor
