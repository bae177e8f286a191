#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI.Editor.Model/Actions/EditingAction.h"
#include "Ivra.UI.Editor.Model/Actions/Internal/FolderFiles.h"
#include "Ivra.UI.Editor.Model/Actions/Internal/Sources.h"
#include "Ivra.UI.Editor.Model/Items/RootItemEditor.h"
#include "Ivra.UI.Editor.Model/Settings/SettingsText.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

// What the editors do to side files: settings, icons, previews and backgrounds.
namespace Ivra::UI::Editor {
namespace {

namespace DefaultMetadata = Core::DefaultMetadata;
using Container = ItemContainerEditorBase::Container;
using Action = ItemContainerEditorBase::Action;

void AddPath(std::vector<FilePath>& paths, const Resource& resource) {
  if (const auto path = resource.StoreItem->DiskPath()) paths.push_back(*path);
}

/// Of the kinds that the predicate takes, with those in the item's "_meta" folder.
std::vector<FilePath> SideFilesOf(const ItemContainerEditorBase& editor, const auto& isWanted) {
  std::vector<FilePath> paths;
  for (const auto& resource : editor.OwningUniverse()->AttachedResources(editor)) {
    if (isWanted(resource->MetadataInfo)) AddPath(paths, *resource);
    if (resource->MetadataInfo == &DefaultMetadata::MetadataFolder)
      for (const auto& inside : resource->Children)
        if (isWanted(inside->MetadataInfo)) AddPath(paths, *inside);
  }
  return paths;
}

std::vector<FilePath> SideFilesOf(const ItemContainerEditorBase& editor, const Core::MetadataInfo& kind) {
  return SideFilesOf(editor, [&](const Core::MetadataInfo* info) { return info == &kind; });
}

/// Where a new side file of an item belongs: inside its folder, or beside its file.
FilePath NewSideFile(const ItemContainerEditorBase& editor, const ResourceIdentifier& identifier) {
  if (editor.AreChildrenEditable()) return editor.DiskPath().Child(identifier.MetadataExtension());
  const auto item = ItemEditor::From(SharedFrom(const_cast<ItemContainerEditorBase*>(&editor)));
  if (const auto rival = FolderFiles(*editor.ParentEditor()).RivalOf(*item))
    throw InvalidOperationException(
        Res::Format("Editor.SharedSideFiles", editor.ResourceName(), rival->ResourceName()));
  return editor.DiskPath().Parent().Child(StemOf(editor.ResourceName()) + identifier.MetadataExtension());
}

void CheckEditable(const ItemContainerEditorBase& editor) {
  if (!editor.IsEditable()) throw InvalidOperationException(Res::Format("Editor.NotEditable", editor.Name()));
  if (editor.IsLink()) throw InvalidOperationException(Res::Format("Editor.IsLink", editor.Name()));
}

/// The files that an item's settings come from. Where two have the same key, the main one wins.
struct SettingsFiles {
  FilePath Main;
  bool IsLink = false;
  std::vector<FilePath> Texts;
  std::vector<FilePath> Jsons;
};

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

Container ReadAgainAfter(const Container& editor) {
  return editor->AreChildrenEditable() || !editor->ParentEditor() ? editor : editor->ParentEditor();
}

Task<EditingPlan> setAsync(Container editor, SettingChanges changes) {
  CheckEditable(*editor);
  CheckSettings(changes);
  const auto work = [changes, files = SettingsFilesOf(*editor)](FileChanges& disk) {
    WriteSettings(files, changes, disk);
  };
  co_return EditingPlan{work, ReadAgainAfter(editor)};
}

struct PictureChange {
  const Core::MetadataInfo* Kind;
  /// Null removes the one that is there.
  std::shared_ptr<IIvraFile> File;
};

Task<EditingPlan> setPicturesAsync(Container editor, std::vector<PictureChange> pictures, ItemProgressInfo progress) {
  CheckEditable(*editor);
  struct NewPicture {
    CopySource Source;
    FilePath Target;
  };
  std::vector<FilePath> removed;
  std::vector<NewPicture> added;
  for (const auto& [kind, file] : pictures) {
    std::ranges::copy(SideFilesOf(*editor, *kind), std::back_inserter(removed));
    if (!file) continue;
    const ResourceIdentifier* const identifier = GetFileIdentifier(*kind, *file);
    if (!identifier) throw ArgumentException(Res::Format("Editor.NoPicture", file->Name()));
    const FilePath target = NewSideFile(*editor, *identifier);
    const auto sources = co_await GetSourcesAsync(editor->OwningUniverse()->RootPath(), {file}, progress);
    added.push_back({sources.front(), target});
  }
  const auto work = [removed, added, progress](FileChanges& changes) {
    std::vector<FilePath> copies;  // Before anything goes: the new picture may be the old one.
    for (const NewPicture& picture : added)
      copies.push_back(MakeCopyOf(picture.Source, picture.Source.Name, progress, changes));
    for (const FilePath& file : removed) changes.Remove(file);
    for (size_t i = 0; i < added.size(); ++i) changes.Bring(copies[i], added[i].Target);
  };
  co_return EditingPlan{work, ReadAgainAfter(editor)};
}

Task<EditingPlan> toggleAsync(Container editor) {
  CheckEditable(*editor);
  auto from = editor->GetPreferedMetadataResource(DefaultMetadata::Icon);
  const Core::MetadataInfo& kind = from ? DefaultMetadata::Preview : DefaultMetadata::Icon;
  if (!from) from = editor->GetPreferedMetadataResource(DefaultMetadata::Preview);
  const auto path = from ? from->StoreItem->DiskPath() : std::nullopt;
  if (!path) co_return EditingPlan{};
  const QString stem = path->Name().chopped(from->Identifier->MetadataExtension().size());
  const FilePath target = path->Parent().Child(stem + GetFileIdentifier(kind, *from->File())->MetadataExtension());
  const auto work = [from = *path, target](FileChanges& changes) { changes.Rename(from, target); };
  co_return EditingPlan{work, ReadAgainAfter(editor)};
}

QString PathOf(const std::shared_ptr<IIvraFile>& file) { return file ? file->Path().ToString() : QString("null"); }

}  // namespace

Action ItemContainerEditorBase::CreateSetMetadataAction(QString key, std::optional<QString> value) {
  const Container self = SharedFrom(this);
  return EditingAction::On(
      self, QString("Set metadata '%1/%2' value to '%3'").arg(UniverseRelativePath(), key, value.value_or("(default)")),
      [=](const ItemProgressInfo&) { return setAsync(self, {{key, value}}); });
}

Action ItemContainerEditorBase::CreateSetRawMetadataTextAction(QString text) {
  const Container self = SharedFrom(this);
  return EditingAction::On(
      self, "Set raw metadata '" + UniverseRelativePath() + "' text",
      [=](const ItemProgressInfo&) { return setAsync(self, DifferenceOf(self->RawMetadataText(), text)); });
}

Action ItemContainerEditorBase::CreateSetCustomPreviewAction(std::shared_ptr<IIvraFile> file, bool asPreview) {
  const Container self = SharedFrom(this);
  const bool isPreview = asPreview && !(file && file->Path().Stem().toLower() == u"icon");
  const std::vector<PictureChange> pictures{{&DefaultMetadata::Preview, isPreview ? file : nullptr},
                                            {&DefaultMetadata::Icon, isPreview ? nullptr : file}};
  return EditingAction::On(
      self,
      "Set custom preview file '" + UniverseRelativePath() + "//" + (isPreview ? "Preview" : "Icon") + "' -> '" +
          PathOf(file) + "'",
      [=](const ItemProgressInfo& progress) { return setPicturesAsync(self, pictures, progress); });
}

Action ItemContainerEditorBase::CreateToggleCustomPreviewAutoLookAction() {
  const Container self = SharedFrom(this);
  return EditingAction::On(self, "Toggle preview/icon on '" + UniverseRelativePath() + "'",
                           [=](const ItemProgressInfo&) { return toggleAsync(self); });
}

Action RootItemEditor::CreateSetBackgroundImageFileAction(const Core::BackgroundImageMetadataInfo& kind,
                                                          std::shared_ptr<IIvraFile> file) {
  if (file && !GetFileIdentifier(kind, *file)) throw ArgumentException(Res::Format("Editor.NoPicture", file->Name()));
  const Container self = SharedFrom(this);
  const QString place = UniverseRelativePath() + "//" + kind.Name;
  return EditingAction::On(
      self,
      file ? "Set background image file '" + place + "' from '" + PathOf(file) + "'"
           : "Delete background image file '" + place + "'",
      [=, kind = &kind](const ItemProgressInfo& progress) { return setPicturesAsync(self, {{kind, file}}, progress); });
}

}  // namespace Ivra::UI::Editor
