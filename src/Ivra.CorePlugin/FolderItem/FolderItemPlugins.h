#pragma once
#include "Ivra.Sdk/Editor/IEditorItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

// Their records go by the ids that the core looks for, "Folder" and "Hidden", and not by these.
namespace Ivra::CorePlugin {

/// Every folder that no other kind recognises.
class FolderItemPlugin final : public Sdk::IItemExtensionPlugin, public Sdk::IEditorItemPlugin {
 public:
  static constexpr auto Id = "Ivra.CorePlugin.FolderItem.FolderItemPlugin";
  void Initialize(Sdk::ItemExtensionInfo& kind) override;
  std::vector<Sdk::EditorAddItemCommand> BuildAddItemEntries() const override;
};

/// "….hidden" and "….content" are not listed, but links still reach what they hold.
class HiddenFolderItemPlugin final : public Sdk::IItemExtensionPlugin, public Sdk::IEditorItemPlugin {
 public:
  static constexpr auto Id = "Ivra.CorePlugin.FolderItem.HiddenFolderItemPlugin";
  void Initialize(Sdk::ItemExtensionInfo& kind) override;
  std::vector<Sdk::EditorAddItemCommand> BuildAddItemEntries() const override;
};

/// "….ignore" is not listed, and nothing in it becomes an item.
class IgnoreFolderItemPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.CorePlugin.FolderItem.IgnoreFolderItemPlugin";
  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::CorePlugin
