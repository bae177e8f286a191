#pragma once
#include <QHash>

#include "Ivra.UI.Editor.Model/Items/ItemContainerEditorBase.h"

namespace Ivra::UI::Editor {

/// Finds the editors of many files, as long as the universe does not change.
class EditorIndex {
 public:
  explicit EditorIndex(std::shared_ptr<ItemContainerEditorBase> root) : _root(std::move(root)) {}

  /// Null for what has none: side files, and what lies elsewhere.
  std::shared_ptr<ItemContainerEditorBase> Find(const FilePath& path);

 private:
  using Names = QHash<QString, std::shared_ptr<ItemContainerEditorBase>>;

  std::shared_ptr<ItemContainerEditorBase> _root;
  QHash<FilePath, Names> _folders;
};

}  // namespace Ivra::UI::Editor
