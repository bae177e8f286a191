#include "Ivra.UI.Editor.Model/UniverseEditor.h"

#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Sources/Mistakes.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"
#include "Ivra.UI.Editor.Model/Files/FileChanges.h"
#include "Ivra.UI.Editor.Model/Items/EditorItemStoreSource.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"
#include "Ivra.UI.Editor.Model/Items/ItemTemplate.h"

namespace Ivra::UI::Editor {
namespace {

constexpr Logger logger{"UniverseEditor"};

QString FileNameOf(const Item& item) {
  const Resource& resource = *item.Resource();
  return resource.StandIn ? resource.StandIn->Name() : resource.StoreItem->Name();
}

/// The picture that colours the universe, or null.
std::shared_ptr<IIvraFile> BackgroundOf(const EditorItemStoreSource& source) {
  for (const auto& kind : Core::DefaultMetadata::Backgrounds)
    for (const auto& sideFile : source.AttachedResources(*source.RootItem()))
      if (sideFile->MetadataInfo == &kind) return sideFile->File();
  return nullptr;
}

/// Gives the bins of editors that have ended, and in which nothing waits to be put in its place any more.
std::vector<std::shared_ptr<BinOwner>> FinishAbandoned(const FilePath& universe, const QStringList& sideFileEndings) {
  auto bins = BinOwner::TakeAbandoned(universe);
  std::erase_if(
      bins, [&](const auto& bin) { return !FileChanges::FinishInterrupted(bin->BinIn(universe), sideFileEndings); });
  return bins;
}

/// Few changes are told one by one, so that a list that is shown need not start afresh.
void Update(ObservableCollection<std::shared_ptr<ICoreItemEditor>>& list,
            const std::vector<std::shared_ptr<ICoreItemEditor>>& wanted) {
  constexpr int fewest = 8;
  if (list.IsEmpty() && !wanted.empty()) return list.Reset(wanted);
  int changes = 0;
  for (qsizetype i = 0; i < std::ssize(wanted) && changes <= fewest; ++i) {
    if (i < list.Count() && list[i] == wanted[i]) continue;
    ++changes;
    if (i + 1 < list.Count() && list[i + 1] == wanted[i] && !Contains(wanted, list[i]))
      list.RemoveAt(i);
    else if (const qsizetype place = list.IndexOf(wanted[i]); place >= 0)
      list.Move(place, i);
    else
      list.Insert(i, wanted[i]);
  }
  while (changes <= fewest && list.Count() > std::ssize(wanted)) list.RemoveAt(list.Count() - 1);
  if (list.Snapshot() != wanted) list.Reset(wanted);
}

/// Where the last reading has failed, an item may still be of the tree before.
bool isIn(const EditorItemStoreSource& source, std::shared_ptr<Core::Item> item) {
  while (const auto parent = item->Parent()) item = parent;
  return item == source.RootItem();
}

/// Selected in place of an item that goes. With the folder around it, the next "Delete" would take all of its others.
std::shared_ptr<ItemContainerEditorBase> nextTo(const ItemEditor& editor) {
  const auto parent = editor.ParentEditor();
  const auto all = parent->ChildEditors();
  const auto place = std::ranges::find(all, &editor, [](const auto& each) { return each.get(); });
  if (all.size() < 2 || place == all.end()) return parent;
  return place + 1 != all.end() ? *(place + 1) : *(place - 1);
}

}  // namespace

UniverseEditor::UniverseEditor(std::shared_ptr<IUniverseInfo> universe, Task<> folderIsFree)
    : _universe(std::move(universe)),
      _folderIsFree(std::move(folderIsFree)),
      _history(MakeShared<UndoRedoHistory>()),
      _selected(MakeShared<ItemsSelection>()),
      _dragged(MakeShared<ItemsSelection>()) {
  const auto folder = _universe->StorageFolder();
  const auto path = folder ? folder->DiskPath() : std::nullopt;
  if (!path) throw NotSupportedException(Res::Format("Editor.NotOnDisk", _universe->FriendlyName()));
  _rootPath = *path;
  _drive = Disk::DriveOf(_rootPath);
}

UniverseEditor::~UniverseEditor() = default;

Task<> UniverseEditor::initializeAsync() {
  const auto self = SharedFrom(this);
  const auto hold = co_await EnterAsync();
  co_await FailureOf(_folderIsFree);
  _bin = co_await RunInBackground(BinOwner::Create);
  _hourly.callOnTimeout(
      [this] { Safe::Forget(WriteDisk({_rootPath}, [root = _rootPath, bin = _bin] { bin->Touch(root); })); });
  _hourly.start(1h);
  const QStringList endings = Resolve<Core::ResourceService>()->SideFileEndings();
  const auto bins = co_await Safe::Check([root = _rootPath, endings] {
                      return WriteDisk({root}, [=] { return FinishAbandoned(root, endings); });
                    }).RunAsync();
  const auto tidying = Safe::Check([root = _rootPath, bins] {
                         return WriteDisk({root}, [=] {
                           for (const auto& bin : bins) bin->DeleteBin(root);
                         });
                       }).RunAsync();
  _root = MakeShared<RootItemEditor>(WeakFrom(this), _rootPath.Name());
  co_await readAllAsync();
  co_await tidying;
  SetSelectedItem(_root);
}

Task<Subscription> UniverseEditor::EnterAsync() {
  const auto self = SharedFrom(this);
  auto hold = co_await _history->EnterAsync();
  if (_isClosed) throw InvalidOperationException(Res::Get("Editor.Closed"));
  co_return hold;
}

Task<> UniverseEditor::CleanupAsync() {
  const auto self = SharedFrom(this);
  const auto hold = co_await _history->EnterAsync();
  if (std::exchange(_isClosed, true)) co_return;
  _dragged->SetSingle(nullptr);
  _selected->SetSingle(nullptr);
  _history->Clear();
  _root.reset();
  _source.reset();
  _hourly.stop();
  if (const auto bin = std::exchange(_bin, nullptr))
    co_await Safe::Check([root = _rootPath, bin] { return WriteDisk({root}, [=] { bin->DeleteBin(root); }); },
                         "Cleanup")
        .RunAsync();
}

// Selection.

void UniverseEditor::SetSelectedItem(const std::shared_ptr<ICoreItemContainerEditor>& editor) {
  _selected->SetSingle(ItemContainerEditorBase::From(editor));
}

void UniverseEditor::SetDraggedItem(const std::shared_ptr<ICoreItemContainerEditor>& editor) {
  _dragged->SetSingle(ItemContainerEditorBase::From(editor));
}

std::shared_ptr<ICoreItemEditor> UniverseEditor::GetItemEditor(const Core::Item& item) const {
  const auto parent = item.Parent();
  if (!_root || !parent) return nullptr;
  const Container container = parent->Parent() ? ItemContainerEditorBase::From(GetItemEditor(*parent)) : _root;
  if (container)
    for (const auto& child : container->Children())
      if (child->Path() == item.Id()) return child;
  return nullptr;
}

// Reading.

const Resource::List& UniverseEditor::AttachedResources(const ItemContainerEditorBase& editor) const {
  return _source->AttachedResources(*editor.EditedItem());
}

void UniverseEditor::Place(const std::shared_ptr<ItemEditor>& editor, const Container& parent, const QString& name) {
  if (!name.isEmpty()) editor->_resourceName = name;
  const Container oldParent = editor->ParentEditor();
  if (oldParent == parent) return;
  if (!parent)
    for (const auto& selected : _selected->Items().Snapshot())
      if (selected->IsWithin(*editor))
        _selected->Count() == 1 ? SetSelectedItem(nextTo(*editor)) : _selected->Remove(selected);
  if (oldParent) oldParent->_children.Remove(editor);
  editor->_parent = parent;
  if (parent) parent->_children.Add(editor);
  editor->notifySubscribers("Parent");
}

Task<> UniverseEditor::ReadAgainAsync(Container changed) {
  const auto self = SharedFrom(this);
  std::shared_ptr<Core::Item> item;
  if (changed != _root && changed->IsWithin(*_root) && isIn(*_source, changed->EditedItem()) && !_source->HasLinks()) {
    try {
      item = co_await _source->ReadAgainAsync(changed->EditedItem(), FolderAt(changed->DiskPath()));
    } catch (const IOException&) {
      logger.Warn("could not read " + changed->ToString(), std::current_exception());  // It may be gone.
    }
  }
  if (item)
    co_await showAsync(changed, item);
  else
    co_await readAllAsync();
}

Task<QString> UniverseEditor::RenameAsync(QString name) {
  const auto self = SharedFrom(this);
  const FilePath before = _rootPath, after = before.Parent().Child(name);
  co_await WriteDisk({before}, [before, after, bin = BinPath()] {
    // Many drives take names that differ only in letter case for one.
    if (const auto taken = Disk::Find(after.Parent(), after.Name()); taken && taken->Path != before)
      throw AlreadyExistsException(Res::Format("Editor.NameTaken", taken->Path.Name()));
    FileChanges changes(bin);
    changes.Rename(before, after);
    changes.Commit();
  });
  _rootPath = after;
  _root->_resourceName = name;
  const auto renamed = co_await _universe->Source()->GetUniverseAsync(name);
  if (!renamed) throw FileNotFoundException(Res::Format("Editor.Gone", name));
  const auto old = std::exchange(_universe, renamed);
  co_await readAllAsync();
  if (const auto failure = co_await FailureOf(Core::UI::AppStorageService::FollowUniverseAsync(old, renamed)))
    logger.Error("projects stay under the name " + old->Name(), failure);
  co_return before.Name();
}

Task<> UniverseEditor::readAllAsync() {
  const auto self = SharedFrom(this);
  const auto source = std::make_shared<EditorItemStoreSource>(_universe->StorageFolder());
  co_await source->EnsureInitializedAsync();
  if (!source->RootItem()) throw FileNotFoundException(Res::Format("Editor.Gone", _universe->FriendlyName()));
  const auto mistakes = Core::MistakesInAsync(source->RootItem(), source->DamagedFiles());  // It waits for the disk.
  const Framework::Theme theme = co_await themeOfAsync(source);
  source->SetTheme(theme);  // Before anybody draws its items.
  const auto previous = std::exchange(_source, source);
  co_await showAsync(_root, source->RootItem());
  if (std::exchange(_theme, theme) != theme) notifySubscribers("Theme");
  _mistakes = co_await mistakes;
}

Task<> UniverseEditor::showAsync(Container top, std::shared_ptr<Core::Item> item) {
  const auto self = SharedFrom(this);
  TimeSlice slice;
  top->setItem(item, _source->AttachedResources(*item));
  std::vector<Container> pending{top}, withTemplates;
  while (!pending.empty()) {
    const Container editor = std::move(pending.back());
    pending.pop_back();
    for (const auto& child : showChildren(editor))
      if (child->IsFolder() || !child->_children.IsEmpty()) pending.push_back(child);
    co_await loadTemplatesAsync(editor);
    co_await slice.GiveWayAsync();
  }
  for (Container above = top->ParentEditor(); above; above = above->ParentEditor()) above->resetPreview();
}

std::vector<std::shared_ptr<ItemEditor>> UniverseEditor::showChildren(const Container& editor) {
  QHash<QString, std::shared_ptr<ItemEditor>> known;
  for (const auto& child : editor->ChildEditors()) known.insert(child->ResourceName(), child);

  std::vector<std::shared_ptr<ItemEditor>> shown;
  std::vector<std::shared_ptr<ICoreItemEditor>> children;
  for (const auto& item : editor->_item->Content()) {
    const QString name = FileNameOf(*item);
    std::shared_ptr<ItemEditor> child = known.take(name);
    if (!child) child = MakeShared<ItemEditor>(WeakFrom(this), name);
    child->_parent = editor;
    child->setItem(item, _source->AttachedResources(*item));
    children.push_back(child);
    shown.push_back(std::move(child));
  }
  for (const auto& gone : known) Place(gone, nullptr, {});
  Update(editor->_children, children);
  return shown;
}

Task<> UniverseEditor::loadTemplatesAsync(Container editor) {
  editor->_childTemplates.clear();
  const auto resource = editor->GetPreferedMetadataResource(Core::DefaultMetadata::Designer);
  if (!resource) co_return;
  const auto source = _source;
  const auto folder = std::make_shared<Core::Item>();
  folder->Setup({.Id = "designerTemplate", .Source = source, .Resource = resource});
  co_await source->PopulateItemsRecursivelyAsync(folder);
  for (const auto& item : folder->VisibleContent())
    editor->_childTemplates.push_back(std::make_shared<ItemTemplate>(folder, item));
}

Task<Framework::Theme> UniverseEditor::themeOfAsync(std::shared_ptr<EditorItemStoreSource> source) {
  const Framework::Theme own = source->RootItem()->Theme();
  const auto file = own == Framework::Theme::Default() ? BackgroundOf(*source) : nullptr;
  if (!file) {
    _themedBy.clear();
    co_return own;
  }
  const auto facts = co_await file->GetBasicPropertiesAsync();
  const QString picture = file->Path().ToString() + facts.DateModified.toString(Qt::ISODateWithMs);
  if (std::exchange(_themedBy, picture) == picture) co_return _theme;
  const QColor average = co_await Core::ImageService::GetAverageColorAsync(file);
  co_return average.alpha() > 0 ? Framework::Theme(average, /*keepLightness=*/false) : own;
}

}  // namespace Ivra::UI::Editor
