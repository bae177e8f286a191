#include "Ivra.UI.Editor.Model/Actions/Internal/SideFiles.h"

#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI.Editor.Model/Actions/Internal/FolderFiles.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

namespace Ivra::UI::Editor {
namespace {

namespace DefaultMetadata = Core::DefaultMetadata;

void AddPath(std::vector<FilePath>& paths, const Resource& resource) {
  if (const auto path = resource.StoreItem->DiskPath()) paths.push_back(*path);
}

}  // namespace

std::vector<FilePath> SideFilesOf(const ItemContainerEditorBase& editor, const Core::MetadataInfo& kind) {
  std::vector<FilePath> paths;
  for (const auto& resource : editor.OwningUniverse()->AttachedResources(editor)) {
    if (resource->MetadataInfo == &kind) AddPath(paths, *resource);
    if (resource->MetadataInfo == &DefaultMetadata::MetadataFolder)
      for (const auto& inside : resource->Children)
        if (inside->MetadataInfo == &kind) AddPath(paths, *inside);
  }
  return paths;
}

FilePath NewSideFile(const ItemContainerEditorBase& editor, const ResourceIdentifier& identifier) {
  if (editor.AreChildrenEditable()) return editor.DiskPath().Child(identifier.MetadataExtension());
  const auto item = ItemEditor::From(SharedFrom(const_cast<ItemContainerEditorBase*>(&editor)));
  if (const auto rival = FolderFiles(*editor.ParentEditor()).RivalOf(*item))
    throw InvalidOperationException(
        Res::Format("Editor.SharedSideFiles", editor.ResourceName(), rival->ResourceName()));
  return editor.DiskPath().Parent().Child(editor.ResourceStem() + identifier.MetadataExtension());
}

SettingsFiles SettingsFilesOf(const ItemContainerEditorBase& editor) {
  SettingsFiles files{.Texts = SideFilesOf(editor, DefaultMetadata::MetadataText),
                      .Jsons = SideFilesOf(editor, DefaultMetadata::MetadataJson)};
  const auto& identifier = DefaultMetadata::MetadataText.ResourceIdentifiers.front();
  const FilePath inside = editor.DiskPath().Child(identifier.MetadataExtension());
  files.IsLink = Core::ItemLinks::IsLink(editor.ResourceName());
  if (files.IsLink)
    files.Main = editor.DiskPath();
  else if (files.Texts.empty() || (editor.AreChildrenEditable() && !files.Jsons.empty()))
    files.Main = NewSideFile(editor, identifier);
  else
    files.Main = Contains(files.Texts, inside) ? inside : files.Texts.front();
  if (!Contains(files.Texts, files.Main)) files.Texts.push_back(files.Main);
  return files;
}

void WriteSettings(const SettingsFiles& files, const SettingChanges& settings, FileChanges& changes) {
  SettingChanges removals;
  for (const SettingChange& change : settings) removals.push_back({change.Key, std::nullopt});

  for (const FilePath& file : files.Texts) {
    const bool isMain = file == files.Main, exists = Disk::Exists(file);
    const QByteArray before = exists ? Disk::ReadAll(file) : QByteArray();
    const QByteArray after = WithSettings(before, isMain ? settings : removals, isMain && files.IsLink);
    if (after == before) continue;
    if (!exists)
      changes.Bring(changes.MakeFile(file.Name(), after), file);
    else if (IsBlank(after))
      changes.Remove(file);
    else
      changes.Replace(file, after);
  }
  for (const FilePath& file : files.Jsons) {
    const std::optional<Json> json = TryParseJson(QByteArrayView(Disk::ReadAll(file)));
    if (!json || !json->AsObject()) continue;  // It gives no settings, so there is nothing to remove.
    const JsonObject after = WithoutRemoved(*json->AsObject(), settings);
    if (after == *json->AsObject()) continue;
    if (after.IsEmpty())
      changes.Remove(file);
    else
      changes.Replace(file, PrintJson(after, JsonFormat::Indented));
  }
}

}  // namespace Ivra::UI::Editor
