#pragma once
#include "Ivra.UI.Editor.Model/Files/FileChanges.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"

namespace Ivra::UI::Editor {

/// Which side files in a folder go where an item goes. Several items may have one stem: then the reader has said whose
/// each file is, and those that it gave to none, since their item is hidden, go with the first.
class FolderFiles {
 public:
  explicit FolderFiles(const ItemContainerEditorBase& folder);

  FileGroup GroupOf(const ItemEditor& item) const;
  /// The PDF or the materials that go where this deck or model goes, though they have a row of their own. Or null.
  std::shared_ptr<ItemEditor> ShownBy(const ItemEditor& item) const;
  /// The other item that the reader would give the side files of this one, or null.
  std::shared_ptr<ItemEditor> RivalOf(const ItemEditor& item) const;

 private:
  struct Stem {
    std::vector<std::shared_ptr<ItemEditor>> Items;  // In the reader's order.
    std::vector<std::shared_ptr<Resource>> SideFiles;
  };
  const Stem& stemOf(const ItemEditor& item) const;

  FilePath _folder;
  QHash<QString, Stem> _stems;
  std::shared_ptr<UniverseEditor> _universe;
};

}  // namespace Ivra::UI::Editor
