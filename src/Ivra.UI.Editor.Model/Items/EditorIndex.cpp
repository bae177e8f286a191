/*
 * Looks up editors by path and reads the children of a folder only once, when something in it is
 * first asked for. `Find` calls itself for the parent folder until it reaches the root. Names must
 * match exactly.
 */
#include "Ivra.UI.Editor.Model/Items/EditorIndex.h"

#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"

namespace Ivra::UI::Editor {

std::shared_ptr<ItemContainerEditorBase> EditorIndex::Find(const FilePath& path) {
  const FilePath root = _root->DiskPath();
  if (path == root) return _root;
  if (!path.IsInside(root)) return nullptr;
  const FilePath folder = path.Parent();
  auto names = _folders.constFind(folder);
  if (names == _folders.cend()) {
    Names children;
    if (const auto editor = Find(folder))
      for (const auto& child : editor->ChildEditors()) children.insert(child->ResourceName(), child);
    // A folder without an editor gets an empty entry, so it is not searched for again. The
    // iterator is taken anew, as the inner `Find` may have inserted into `_folders`.
    names = _folders.insert(folder, std::move(children));
  }
  return names->value(path.Name());
}

}  // namespace Ivra::UI::Editor
