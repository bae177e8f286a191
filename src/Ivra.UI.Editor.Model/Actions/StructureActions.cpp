#include <set>

#include "Ivra.Core/Items/EmptyItemExtension.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Metadata/EncodingHelper.h"
#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.UI.Editor.Model/Actions/EditingAction.h"
#include "Ivra.UI.Editor.Model/Actions/Internal/FolderFiles.h"
#include "Ivra.UI.Editor.Model/Actions/Internal/NumberedFolder.h"
#include "Ivra.UI.Editor.Model/Actions/Internal/SideFiles.h"
#include "Ivra.UI.Editor.Model/Actions/Internal/Sources.h"
#include "Ivra.UI.Editor.Model/Actions/UniverseRenaming.h"
#include "Ivra.UI.Editor.Model/Files/StoreNames.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

// What the editors do to files and folders: add, order, rename, move and delete them.
namespace Ivra::UI::Editor {
namespace {

using Container = ItemContainerEditorBase::Container;
using Action = ItemContainerEditorBase::Action;
using Items = std::vector<std::shared_ptr<ItemEditor>>;
using Arranged = FileChanges::Arranged;

[[noreturn]] void Refuse(const char* key, const QString& name) {
  throw InvalidOperationException(Res::Format(key, name));
}

void CheckName(const QString& name) {
  if (!StoreNames::IsValid(name)) throw ArgumentException(Res::Format("Editor.InvalidName", name));
}

/// "Logo_icon.png" would be the icon of "Logo", and no item any more.
void CheckStaysItem(const QString& storeName, const QString& name) {
  for (const QString& ending : Resolve<Core::ResourceService>()->SideFileEndings())
    if (storeName.endsWith(ending, Qt::CaseInsensitive))
      throw ArgumentException(Res::Format("Editor.SideFileName", name));
}

void CheckFolder(const ItemContainerEditorBase& folder) {
  if (!folder.AreChildrenEditable()) Refuse("Editor.NotAFolder", folder.Name());
}

NumberedFolder Numbered(const ItemContainerEditorBase& folder, const Items& children) {
  const FolderFiles files(folder);
  std::vector<FileGroup> groups;
  for (const auto& child : children) groups.push_back(files.GroupOf(*child));
  return NumberedFolder(std::move(groups));
}

/// Empty where the folder numbers nothing.
NumberedFolder NumberedNow(const ItemContainerEditorBase& folder) {
  return folder.KeepsOrder() ? Numbered(folder, OrderedChildren(folder)) : NumberedFolder();
}

/// "1 - 12 rue Hugo": numbering leaves all that stands behind a number of its own.
QString AsTyped(const QString& name) {
  return StoreNames::WithNumber(Tools::WithoutNumber(name, Tools::Number::Position), 1);
}

/// `stem`, unless another item of the folder has or had that name but for its number.
QString FreeStem(const ItemContainerEditorBase& folder, const ItemEditor& item, const QString& stem) {
  QStringList names;
  if (folder.KeepsOrder())
    for (const auto& other : OrderedChildren(folder))
      if (other.get() != &item) names += StoreNames::FormerNamesOf(other->ResourceName());
  const QString extension = item.ResourceExtension();
  const QString name = Tools::WithoutNumber(stem + extension).chopped(extension.size()).toString();
  return stem.chopped(name.size()) + Framework::UniqueBaseName(names, name, extension);
}

Container CommonAncestor(const Container& a, const Container& b) {
  const auto first = a->BreadCrumb(), second = b->BreadCrumb();
  const auto [end, ignored] = std::ranges::mismatch(first, second);
  return *std::prev(end);
}

/// Without those that lie in another of them, or go with another's side files.
Items Outermost(const std::vector<Container>& editors) {
  Items outermost;
  for (const auto& editor : editors) {
    if (!editor->ParentEditor() || !editor->IsEditable()) Refuse("Editor.NotEditable", editor->Name());
    const auto lies = [&](const Container& other) { return other != editor && editor->IsWithin(*other); };
    if (std::ranges::none_of(editors, lies)) outermost.push_back(ItemEditor::From(editor));
  }
  return outermost;
}

enum class ShownDocuments { GoAlong, Stay };

std::vector<FileGroup> GroupsOf(const Items& items, ShownDocuments documents = ShownDocuments::GoAlong) {
  std::map<Container, FolderFiles> folders;
  std::vector<FileGroup> groups;
  QSet<FilePath> taken;
  for (const auto& item : items) {
    const Container parent = item->ParentEditor();
    const auto folder = folders.try_emplace(parent, *parent).first;
    groups.push_back(folder->second.GroupOf(*item));
    const auto shown = folder->second.ShownBy(*item);
    const bool isDocument = shown && shown->ExtensionTypeId() == item->ExtensionTypeId();
    if (documents == ShownDocuments::Stay && isDocument && !Contains(items, shown)) {
      groups.back().SideFiles.clear();  // The document is shown by itself then, and needs them.
      groups.back().TakesNew = false;
    }
    for (const QString& name : groups.back().SideFiles) taken.insert(groups.back().Folder.Child(name));
  }
  std::erase_if(groups, [&](const FileGroup& group) { return taken.contains(group.Folder.Child(group.Name())); });
  return groups;
}

QString PathsOf(const std::vector<Container>& editors) {
  QStringList paths;
  for (const auto& editor : editors) paths.append(editor->UniverseRelativePath());
  return paths.join("\n\t");
}

/// Side files, links to other files and what no kind knows: they keep their names, since these say what they are.
Task<bool> isPlainContentAsync(CopySource source, QStringList sideFileEndings) {
  if (Core::IsSteering(source.Name)) co_return false;
  if (Core::ItemLinks::IsLink(source.Name))
    co_return !Core::ItemLinks::Read(co_await Core::EncodingHelper::GetKeyValuePairsAsync(FileAt(source.Path)))
        .IsRelative();
  for (const QString& ending : sideFileEndings)
    if (source.Name.endsWith(ending, Qt::CaseInsensitive)) co_return false;
  co_return source.IsFolder ||
      Resolve<Core::ResourceService>()->GetFileExtensionInfo(source.Name) != Core::UnknownItemKind();
}

/// The source that this is a side file of: "Fjord.jpg" for "Fjord_meta.json". Null if it comes alone.
const CopySource* OwnerOf(const CopySource& sideFile, const std::vector<CopySource>& sources,
                          const QStringList& endings) {
  for (const QString& ending : endings) {
    if (!sideFile.Name.endsWith(ending, Qt::CaseInsensitive)) continue;
    const QString stem = sideFile.Name.chopped(ending.size());
    for (const CopySource& each : sources)
      if (Framework::IsSameName(each.Stem(), stem) && !OwnerOf(each, sources, endings)) return &each;
  }
  return nullptr;
}

bool IsWithinByAnyLink(const FilePath& path, const FilePath& folder) {
  return Disk::Canonical(path).IsWithin(Disk::Canonical(folder));
}

Task<EditingPlan> addAsync(Container folder, std::vector<std::shared_ptr<IIvraStoreItem>> items, QString name,
                           ItemProgressInfo progress) {
  CheckFolder(*folder);
  if (!name.isEmpty()) CheckName(name);
  const auto sources = co_await GetSourcesAsync(folder->OwningUniverse()->BinPath(), items, progress);
  if (!name.isEmpty())
    for (const CopySource& source : sources) CheckStaysItem(source.IsFolder ? name : name + source.Extension, name);
  const QStringList endings = Resolve<Core::ResourceService>()->SideFileEndings();
  std::vector<bool> isNumbered;
  for (const CopySource& source : sources)
    isNumbered.push_back(folder->KeepsOrder() && co_await isPlainContentAsync(source, endings));
  const bool changesOrder = Contains(isNumbered, true);

  const auto work = [sources, name, progress, endings, isNumbered, target = folder->DiskPath(),
                     numbered = changesOrder ? NumberedNow(*folder) : NumberedFolder()](FileChanges& changes) mutable {
    std::vector<const CopySource*> owners;
    for (const CopySource& each : sources) owners.push_back(OwnerOf(each, sources, endings));
    std::vector<Arranged> others;
    for (size_t i = 0; i < sources.size(); ++i) {
      const CopySource& source = sources[i];
      if (owners[i]) continue;
      if (source.IsFolder && IsWithinByAnyLink(target, source.Path)) Refuse("Editor.IntoItself", source.Name);
      // A folder takes the given name as it is, a file keeps its extension.
      const bool isRenamed = !name.isEmpty() && source.IsFolder;
      const FilePath copy = MakeCopyOf(source, isRenamed ? QString() : source.Name, progress, changes);
      const QString stem = source.Stem(), extension = isRenamed ? QString() : source.Extension;
      FileGroup group{copy.Parent(), copy.Name().chopped(extension.size()), extension, {}};
      for (size_t k = 0; k < sources.size(); ++k) {
        if (owners[k] != &source) continue;
        group.SideFiles << group.Stem + StoreNames::EndingOf(sources[k].Name, stem);
        changes.RenameMade(MakeCopyOf(sources[k], sources[k].Name, progress, changes), group.SideFiles.last());
      }
      if (isNumbered[i])
        numbered.Append(group, name.isEmpty() ? stem : AsTyped(name));
      else
        others.push_back({group, name.isEmpty() ? stem : name});
    }
    std::vector<Arranged> groups = numbered.Groups();
    std::ranges::move(others, std::back_inserter(groups));
    changes.Arrange(target, groups);
  };
  co_return EditingPlan{work, folder};
}

Task<EditingPlan> addFolderAsync(Container folder, QString name, QString extension) {
  CheckFolder(*folder);
  CheckName(name);
  CheckStaysItem(name + extension, name);
  const auto work = [name, extension, isNumbered = folder->KeepsOrder(), target = folder->DiskPath(),
                     numbered = NumberedNow(*folder)](FileChanges& changes) mutable {
    const FilePath made = changes.MakeFolder(name + extension);
    const FileGroup group{made.Parent(), made.Name().chopped(extension.size()), extension, {}};
    if (!isNumbered) return void(changes.Arrange(target, {{group, name}}));
    numbered.Append(group, AsTyped(name));
    changes.Arrange(target, numbered.Groups());
  };
  co_return EditingPlan{work, folder};
}

Task<EditingPlan> renameAsync(Container editor, QString name) {
  CheckName(name);
  const auto item = ItemEditor::From(editor);
  if (!item || !item->IsEditable()) Refuse("Editor.NotEditable", editor->Name());
  if (item->IsLink()) Refuse("Editor.IsLink", item->Name());
  const Container parent = item->ParentEditor();
  FileGroup group = FolderFiles(*parent).GroupOf(*item);
  const QString stem = FreeStem(*parent, *item, StoreNames::WithTypedName(group.Stem, name));
  CheckStaysItem(stem + group.Extension, name);

  // Its own settings may name it: then the file's name shows nowhere.
  std::optional<SettingsFiles> settings;
  if (item->Item()->Metadata().Keys().contains(Core::DefaultMetadata::Name.Name)) settings = SettingsFilesOf(*item);
  if (settings && settings->Main.Parent() == group.Folder && !group.AllNames().contains(settings->Main.Name()))
    group.SideFiles.append(settings->Main.Name());
  std::vector<Arranged> renamed{{group, stem}};
  // It got a number only for what was typed: then its neighbours get theirs, and it stays among them.
  if (parent->KeepsOrder() && StoreNames::NumberOf(group.Stem).isEmpty() && !StoreNames::NumberOf(stem).isEmpty()) {
    NumberedFolder numbered = NumberedNow(*parent);
    numbered.Rename(group, stem);
    renamed = numbered.Groups();
  }
  const auto work = [folder = group.Folder, renamed, name, settings, own = item->DiskPath(),
                     content = NumberedNow(*item).Groups()](FileChanges& changes) {
    if (settings) WriteSettings(*settings, {{Core::DefaultMetadata::Name.Name, name}}, changes);
    if (!content.empty()) changes.Arrange(own, content);
    changes.Arrange(folder, renamed);
  };
  co_return EditingPlan{work, parent};
}

Task<EditingPlan> orderAsync(std::shared_ptr<ItemEditor> item, int offset) {
  const Container parent = item->ParentEditor();
  if (item->IsLink()) Refuse("Editor.IsLink", item->Name());
  if (!parent || !parent->KeepsOrder()) Refuse("Editor.NoOrder", parent ? parent->Name() : item->Name());
  if (!item->CanMoveBy(offset)) co_return EditingPlan{};
  Items siblings = OrderedChildren(*parent);
  const auto place = std::ranges::find(siblings, item);
  std::iter_swap(place, place + offset);
  const auto work = [folder = parent->DiskPath(), groups = Numbered(*parent, siblings).Groups()](FileChanges& changes) {
    changes.Arrange(folder, groups);
  };
  co_return EditingPlan{work, parent};
}

Task<EditingPlan> moveAsync(std::vector<Container> editors, Container target) {
  CheckFolder(*target);
  const Items items = Outermost(editors);
  Container changed = target;
  for (const auto& item : items) {
    if (item->IsLink()) Refuse("Editor.IsLink", item->Name());
    if (!item->CanMoveTo(*target)) Refuse("Editor.CannotMove", item->Name());
    changed = CommonAncestor(changed, item->ParentEditor());
  }
  NumberedFolder numbered = NumberedNow(*target);
  std::vector<Arranged> unnumbered;
  for (const FileGroup& group : GroupsOf(items))
    if (target->KeepsOrder())
      numbered.Append(group, group.Stem);
    else
      unnumbered.push_back({group, group.Stem});
  const auto work = [folder = target->DiskPath(), groups = target->KeepsOrder() ? numbered.Groups() : unnumbered](
                        FileChanges& changes) { changes.Arrange(folder, groups); };
  co_return EditingPlan{work, changed};
}

/// The names of all that has a row in the tree below them, without the numbers: another author may have changed these.
std::multiset<QString> ContentOf(const Items& items) {
  std::multiset<QString> content;
  for (const auto& item : items)
    for (const auto& resource : item->Item()->Resource()->AllChildren())
      if (resource->Type == Core::ResourceType::Item)
        content.insert(Tools::WithoutNumber(resource->StoreItem->Name(), Tools::Number::Order).toString());
  return content;
}

Task<EditingPlan> deleteAsync(std::vector<Container> editors) {
  const Items items = Outermost(editors);
  Container changed = items.front()->ParentEditor();
  for (const auto& item : items) changed = CommonAncestor(changed, item->ParentEditor());
  const auto work = [groups = GroupsOf(items, ShownDocuments::Stay)](FileChanges& changes) {
    for (const FileGroup& group : groups) changes.Remove(group);
  };
  // A folder that looks empty may have got another author's photos since. Once they are seen, "Delete" takes them.
  if (std::ranges::any_of(items, &ItemEditor::AreChildrenEditable)) {
    const auto seen = ContentOf(items);
    co_await changed->OwningUniverse()->ReadAgainAsync(items.size() == 1 ? items.front() : changed);
    QStringList added;
    std::ranges::set_difference(ContentOf(items), seen, std::back_inserter(added));
    if (!added.isEmpty()) Refuse("Editor.AddedOutside", added.front());
  }
  co_return EditingPlan{work, changed};
}

/// What can be undone stays so: what was deleted would otherwise be gone for good.
Task<> refreshAsync(Container editor) {
  const auto universe = editor->OwningUniverse();
  if (!universe) co_return;
  const auto hold = co_await universe->EnterAsync();
  co_await universe->ReadAgainAsync(editor->ParentEditor() ? editor->ParentEditor() : editor);
  editor->PreviewReset.Raise();  // Another program may have written the file.
  universe->Refreshed.Raise();
}

}  // namespace

Action ItemContainerEditorBase::CreateRenameAction(QString name) {
  const Container self = SharedFrom(this);
  if (const auto universe = OwningUniverse(); universe && universe->RootItem() == self)
    return std::make_shared<UniverseRenaming>(universe, name);
  return EditingAction::On(self, "Rename '" + UniverseRelativePath() + "' to '" + name + "'",
                           [=](const ItemProgressInfo&) { return renameAsync(self, name); });
}

Action ItemContainerEditorBase::CreateAddNewFolderAction(QString name, const QString& extension) {
  const Container self = SharedFrom(this);
  QString ending = extension;
  while (ending.startsWith('.')) ending.remove(0, 1);
  if (!ending.isEmpty()) ending.prepend('.');
  return EditingAction::On(self, "Add new folder '" + UniverseRelativePath() + "/" + name + ending,
                           [=](const ItemProgressInfo&) { return addFolderAsync(self, name, ending); });
}

Action ItemContainerEditorBase::CreateAddFilesAction(std::vector<std::shared_ptr<IIvraStoreItem>> items) {
  const Container self = SharedFrom(this);
  QStringList paths;
  for (const auto& item : items) paths.append(item->Path().ToString());
  return EditingAction::On(self, "Add file(s) to '" + UniverseRelativePath() + "':" + paths.join("\n\t"),
                           [=](const ItemProgressInfo& progress) { return addAsync(self, items, {}, progress); });
}

Action ItemContainerEditorBase::CreateAddNewItemFromTemplateAction(std::shared_ptr<IIvraStoreItem> source,
                                                                   QString name) {
  const Container self = SharedFrom(this);
  return EditingAction::On(
      self,
      "Add new item '" + UniverseRelativePath() + "/" + name + "' from template '" + source->Path().ToString() + "'",
      [=](const ItemProgressInfo& progress) { return addAsync(self, {source}, name, progress); });
}

Action ItemContainerEditorBase::CreateRefreshAction() {
  return std::make_shared<AsyncRelayDoAction>(std::bind_front(refreshAsync, SharedFrom(this)));
}

Action ItemEditor::createOrderAction(const QString& direction, int offset) {
  const auto self = SharedFrom(this);
  return EditingAction::On(self, "Move " + direction + " '" + UniverseRelativePath() + "'",
                           [=](const ItemProgressInfo&) { return orderAsync(self, offset); });
}

Action ItemsSelection::CreateDeleteAction() const {
  const auto editors = _items.Snapshot();
  if (editors.empty()) throw InvalidOperationException("Nothing is selected.");
  return std::make_shared<EditingAction>(editors.front()->OwningUniverse(), Single(),
                                         "Delete item(s): " + PathsOf(editors),
                                         [=](const ItemProgressInfo&) { return deleteAsync(editors); });
}

Action ItemsSelection::CreateMoveAction(const Element& target) const {
  const auto editors = _items.Snapshot();
  if (editors.empty()) throw InvalidOperationException("Nothing is selected.");
  return std::make_shared<EditingAction>(target->OwningUniverse(), Single(),
                                         "Move item(s) to '" + target->UniverseRelativePath() + "':" + PathsOf(editors),
                                         [=](const ItemProgressInfo&) { return moveAsync(editors, target); });
}

}  // namespace Ivra::UI::Editor
