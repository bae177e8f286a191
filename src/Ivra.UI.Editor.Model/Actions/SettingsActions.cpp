#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI.Editor.Model/Actions/EditingAction.h"
#include "Ivra.UI.Editor.Model/Actions/Internal/SideFiles.h"
#include "Ivra.UI.Editor.Model/Actions/Internal/Sources.h"
#include "Ivra.UI.Editor.Model/Items/RootItemEditor.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

// What the editors do to side files: settings, icons, previews and backgrounds.
namespace Ivra::UI::Editor {
namespace {

namespace DefaultMetadata = Core::DefaultMetadata;
using Container = ItemContainerEditorBase::Container;
using Action = ItemContainerEditorBase::Action;

void CheckEditable(const ItemContainerEditorBase& editor) {
  if (!editor.IsEditable()) throw InvalidOperationException(Res::Format("Editor.NotEditable", editor.Name()));
  if (editor.IsLink()) throw InvalidOperationException(Res::Format("Editor.IsLink", editor.Name()));
}

Container ReadAgainAfter(const Container& editor) {
  return editor->AreChildrenEditable() || !editor->ParentEditor() ? editor : editor->ParentEditor();
}

/// "https://www.example.com" for "www.example.com". Nothing for what is no address.
std::optional<QString> AsAddress(const QString& text) {
  if (IsWebAddress(QUrl(text, QUrl::StrictMode))) return text;
  const QUrl completed("https://" + text, QUrl::StrictMode);
  const bool isAddress = IsWebAddress(completed) && completed.userInfo().isEmpty() &&
                         (completed.host().contains('.') || completed.host() == u"localhost");
  return isAddress ? std::optional("https://" + text) : std::nullopt;
}

/// A link file without an address, or with that of a file that isn't there, is no item any more.
Task<> completeAddressesAsync(Container link, std::shared_ptr<SettingChanges> changes) {
  for (SettingChange& change : *changes) {
    if (!change.Value || !HoldsAddress(change.Key)) continue;
    const QString text = change.Value->trimmed();
    if (co_await link->EditedItem()->Resource()->StoreItem->GetItemFromRelativePathAsync(text)) continue;
    change.Value = AsAddress(text);
    if (!change.Value) throw ArgumentException(Res::Format("Editor.NoAddress", text));
  }
}

Task<EditingPlan> setAsync(Container editor, SettingChanges given) {
  CheckEditable(*editor);
  const auto completed = std::make_shared<SettingChanges>(std::move(given));
  if (Core::ItemLinks::IsLink(editor->ResourceName())) co_await completeAddressesAsync(editor, completed);
  const SettingChanges& changes = *completed;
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
    const auto sources = co_await GetSourcesAsync(editor->OwningUniverse()->BinPath(), {file}, progress);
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

Action ItemContainerEditorBase::CreateSetRawMetadataTextAction(QString text, std::optional<QString> before) {
  const Container self = SharedFrom(this);
  return EditingAction::On(self, "Set raw metadata '" + UniverseRelativePath() + "' text",
                           [=](const ItemProgressInfo&) {
                             return setAsync(self, DifferenceOf(before ? *before : self->RawMetadataText(), text));
                           });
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
