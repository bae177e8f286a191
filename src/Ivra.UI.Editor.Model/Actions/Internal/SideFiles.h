#pragma once
#include "Ivra.UI.Editor.Model/Files/FileChanges.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"
#include "Ivra.UI.Editor.Model/Settings/SettingsText.h"

namespace Ivra::UI::Editor {

/// Of that kind, with those in the item's "_meta" folder.
std::vector<FilePath> SideFilesOf(const ItemContainerEditorBase& editor, const Core::MetadataInfo& kind);

/// Where a new side file of an item belongs: inside its folder, or beside its file.
FilePath NewSideFile(const ItemContainerEditorBase& editor, const ResourceIdentifier& identifier);

/// The files that an item's settings come from. Where two have the same key, the main one wins.
struct SettingsFiles {
  FilePath Main;
  bool IsLink = false;
  std::vector<FilePath> Texts;
  std::vector<FilePath> Jsons;
};

SettingsFiles SettingsFilesOf(const ItemContainerEditorBase& editor);
void WriteSettings(const SettingsFiles& files, const SettingChanges& settings, FileChanges& changes);

}  // namespace Ivra::UI::Editor
