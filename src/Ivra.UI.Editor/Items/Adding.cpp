#include <QFileInfo>

#include "Ivra.Core/Items/EmptyItemExtension.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Resources/UnknownFormats.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Framework/UI/ViewModels/MenuEntry.h"
#include "Ivra.Sdk/Editor/IEditorItemPlugin.h"
#include "Ivra.Sdk/Services/IPickerService.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"
#include "Ivra.UI.Editor.Model/Items/ItemTemplate.h"
#include "Ivra.UI.Editor/Items/DoAction.h"
#include "Ivra.UI.Editor/Items/Icon.h"
#include "Ivra.UI.Editor/Items/ItemCommands.h"
#include "Ivra.UI.Editor/Items/NameDialogViewModel.h"

// What can be added to a folder, and how.
namespace Ivra::UI::Editor {

using Element = ItemsSelection::Element;

/// One line of the menu.
struct ItemCommands::Addition {
  QString Label;
  QString Icon;
  std::optional<Sdk::EditorAddItemCategory> Category;
  std::function<Task<>()> Run;
};

namespace {

Task<> AddFolderAsync(Element parent, QString extension) {
  co_await AskNameAsync({.Title = Res::Get("Editor.AddNewFolder"),
                         .IsValid = &ItemContainerEditorBase::IsValidFolderName,
                         .Use = [parent, extension](const QString& name) {
                           return parent->CreateAddNewFolderAction(name, extension)->DoAsync();
                         }});
}

std::function<Task<>()> WayToAdd(const Element& parent, const Sdk::EditorAddItemCommand& entry) {
  if (entry.TemplateAddress.isEmpty())
    return [parent, extension = entry.FolderExtension] { return AddFolderAsync(parent, extension); };
  return [parent, path = FilePath::FromUrl(QUrl(entry.TemplateAddress)), name = entry.Label] {
    return DoWithProgressAsync(parent->CreateAddNewItemFromTemplateAction(FileAt(path), name));
  };
}

/// Of the items in the folder and among the files. The folder's own side files have none.
QStringList StemsWith(const std::vector<FilePath>& files, const Element& folder) {
  QStringList stems("");
  for (const FilePath& file : files) stems << file.Stem();
  for (const auto& child : folder->ChildEditors()) stems << child->ResourceStem();
  return stems;
}

/// Neither an item of any kind nor the side file of one that is there.
bool IsUnknown(const FilePath& file, const QStringList& stems) {
  const auto resources = Resolve<Core::ResourceService>();
  for (const QString& ending : resources->SideFileEndings())
    if (file.Name().endsWith(ending, Qt::CaseInsensitive))
      return !stems.contains(file.Name().chopped(ending.size()), Qt::CaseInsensitive);
  return resources->GetFileExtensionInfo(file.Name()) == Core::UnknownItemKind();
}

/// Whether its author wants what will get no row and no tile.
Task<bool> AskAboutUnknownAsync(QStringList unknown) {
  if (unknown.isEmpty()) co_return true;
  const QString formats = Core::ExplainUnknownFormats(unknown);
  const auto answer = co_await Resolve<IDialogService>()->AskAsync(
      {.Text = Res::FormatWithEnumeration(unknown, "Editor.UnknownFiles", "Editor.UnknownFile"),
       .Hint = formats.isEmpty() ? Res::Get("Editor.UnknownFile.Hint") : formats,
       .Primary = Res::Get("Editor.UnknownFile.Copy"),
       .Close = Res::Get("Editor.UnknownFile.LeaveOut")});
  co_return answer == Framework::DialogResult::Primary;
}

Element FolderAround(const Element& item) { return !item || item->IsFolder() ? item : item->ParentEditor(); }

}  // namespace

Element ItemCommands::folderToAddTo() const { return FolderAround(_universe->SelectedItems()->Single()); }

bool ItemCommands::CanAdd() const {
  const Element folder = folderToAddTo();
  return folder && folder->AreChildrenEditable();
}

std::vector<ItemCommands::Addition> ItemCommands::additionsTo(const Element& folder) {
  std::vector<Addition> additions;
  std::optional<Sdk::EditorAddItemCategory> templates;
  if (!folder->ManagedChildren()) templates = {Res::Get("Editor.Templates"), ValidIcon(folder->TypeIcon())};
  for (const auto& each : folder->ChildTemplates())
    additions.push_back({each->LocalizedFriendlyName(), ValidIcon(each->GlyphOrPath()), templates, [folder, each] {
                           return DoWithProgressAsync(folder->CreateAddNewItemFromTemplateAction(each->StoreItem()));
                         }});
  if (folder->ManagedChildren()) return additions;

  additions.push_back({Res::Get("Editor.ExistingDocument"), Glyphs::AddFiles, {}, [this] { return pickFilesAsync(); }});
  for (const auto& kind : Resolve<Core::ResourceService>()->TypeExtensionsInfos()) {
    const auto plugin = std::dynamic_pointer_cast<Sdk::IEditorItemPlugin>(kind->Plugin);
    if (!plugin) continue;
    for (const Sdk::EditorAddItemCommand& entry : plugin->BuildAddItemEntries())
      additions.push_back({entry.Label, entry.GlyphOrPath.isEmpty() ? QString() : ValidIcon(entry.GlyphOrPath),
                           entry.Category, WayToAdd(folder, entry)});
  }
  return additions;
}

QVariantList ItemCommands::AddEntries() {
  _additions.clear();
  if (!CanAdd()) return {};
  struct Group {
    std::optional<Sdk::EditorAddItemCategory> Category;
    QVariantList Entries;
  };
  std::vector<Group> groups;
  for (const Addition& each : additionsTo(folderToAddTo())) {
    auto group = std::ranges::find(groups, each.Category, &Group::Category);
    if (group == groups.end()) group = groups.insert(group, {each.Category, {}});
    group->Entries << MenuEntry(each.Label, each.Icon, addCommand(), static_cast<int>(_additions.size()));
    _additions.push_back(each.Run);
  }
  QVariantList entries;
  for (const Group& group : groups) {
    if (group.Category)
      entries << SubMenu(group.Category->Label, ValidIcon(group.Category->GlyphOrPath), group.Entries);
    else
      entries << group.Entries;
  }
  return entries;
}

RelayCommand* ItemCommands::addCommand() {
  return GetCheckCommand<int>("Editor.AddItem", [this](int index) {
    Q_EMIT commitRequested();
    return InvokeAsync(_additions.at(index));
  });
}

Task<> ItemCommands::pickFilesAsync() {
  const auto self = SharedFrom(this);
  const Element folder = folderToAddTo();
  const auto files = co_await Resolve<IPickerService>()->PickFilesAsync({}, /*allowsMany=*/true);
  if (folder && !files.empty()) co_await AddFilesAsync(folder, files);
}

Task<> ItemCommands::AddFilesAsync(Element target, std::vector<FilePath> files) {
  Q_EMIT commitRequested();
  const Element folder = FolderAround(target);
  const auto existing = co_await ReadDisk(files.empty() ? FilePath() : files.front(), [files] {
    std::vector<FilePath> found;
    for (const FilePath& file : files)
      if (!QFileInfo(file.ToString()).isDir()) found.push_back(file);
    return found;
  });
  const QStringList stems = StemsWith(existing, folder);
  QStringList unknown;
  for (const FilePath& file : existing)
    if (IsUnknown(file, stems)) unknown << file.Name();
  const bool takesAll = co_await AskAboutUnknownAsync(unknown);
  std::vector<std::shared_ptr<IIvraStoreItem>> items;
  for (const FilePath& file : existing)
    if (takesAll || !unknown.contains(file.Name())) items.push_back(FileAt(file));
  if (!items.empty()) co_await DoWithProgressAsync(folder->CreateAddFilesAction(items));
}

}  // namespace Ivra::UI::Editor
