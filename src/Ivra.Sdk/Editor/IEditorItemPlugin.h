#pragma once
#include <QString>
#include <optional>
#include <vector>

namespace Ivra::Sdk {

/// A sub-menu of the universe editor's "Add" menu. Entries with equal ones share it.
struct EditorAddItemCategory {
  QString Label;
  QString GlyphOrPath;

  bool operator==(const EditorAddItemCategory&) const = default;
};

/// A line of the universe editor's "Add" menu: a new folder, whose name the user is asked for, or the copy of a file.
struct EditorAddItemCommand {
  QString Label;
  /// None where it is empty.
  QString GlyphOrPath;
  /// Makes the new folder one of a kind: "hidden".
  QString FolderExtension;
  /// Where the file to copy is: "qrc:/Ivra/BasePlugin/Dice/Red.dice". Without one, it is a folder.
  QString TemplateAddress;
  std::optional<EditorAddItemCategory> Category;
};

/// What the class of an item kind's plug-in also is, if the editor is to offer new items of that kind in any folder.
class IEditorItemPlugin {
 public:
  virtual ~IEditorItemPlugin() = default;
  /// Asked each time the menu opens.
  virtual std::vector<EditorAddItemCommand> BuildAddItemEntries() const = 0;
};

}  // namespace Ivra::Sdk
