// A project's items, its changes and its end.
#include "Ivra.Core.UI/Model/Project.h"

#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Model/ItemPluginSource.h"
#include "Ivra.Core.UI/Model/PendingInput.h"
#include "Ivra.Core/Sources/ItemUniverseSource.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Framework/Storage/Tools.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::Core::UI {
namespace {

Item::List contentOf(const ItemStoreSourceBase* source) {
  return source && source->RootItem() ? source->RootItem()->Content().Snapshot() : Item::List();
}

/// Also what lies on no board, such as the files of an audience.
Item::List arrivingIn(const Project& project) {
  Item::List items = project.Imported().ArrivingItems();
  std::ranges::move(project.Captures().ArrivingItems(), std::back_inserter(items));
  return items;
}

/// 0 where it has no folder on a disk.
quint64 driveOf(const Sdk::IUniverseInfo& universe) {
  const auto folder = universe.StorageFolder();
  const auto path = folder ? folder->DiskPath() : std::nullopt;
  return path ? Framework::Disk::DriveOf(*path) : 0;
}

}  // namespace

QStringList MissingContent::FilesOf(ItemRelativeOriginType origin) const {
  QStringList names;
  for (const QString& item : Items)
    if (item.startsWith(NameOf(origin) + u'/')) names.append(item.section(u'/', 2, 2));
  if (origin == ItemRelativeOriginType::Imported)
    for (const JsonObject& reference : References) names.append(reference["RelativePath"].ToText().section(u'/', 0, 0));
  names.removeDuplicates();
  return names;
}

std::shared_ptr<Project> Project::Create(ProjectDescription description, ProjectEnvironment environment,
                                         ProjectSettings settings) {
  auto project = MakeShared<Project>(std::move(description), std::move(environment), std::move(settings));
  project->_imported = MakeShared<ItemImportedSource>(project);
  project->_captures = MakeShared<ItemCapturesSource>(project);
  return project;
}

std::array<ItemImportSourceBase*, 2> Project::ItemImportSources() const { return {_imported.get(), _captures.get()}; }

Project::Project(ProjectDescription description, ProjectEnvironment environment, ProjectSettings settings)
    : Settings(std::move(settings)),
      _environment(std::move(environment)),
      _description(std::move(description)),
      _enterTime(Clock::Current().Now()),
      _plugins(MakeShared<ItemPluginSource>(_environment.Resources)) {
  if (!_description.CreationTime.isValid()) _description.CreationTime = _enterTime;
  AdoptUniverse(_description.Universe, _description.MissingUniverse);
  _favoritesChanging = _favorites.CollectionChanged.Subscribe([this](const auto&) { MarkModified(); });
}

/// The program may end with it open. What is shown and its view hold each other until it is closed.
Project::~Project() {
  for (const auto& shown : _standby) WorkspaceItemInstance::From(shown)->Close();
  if (_background) _background->Close();
  for (const auto& shown : _workspace.Snapshot()) WorkspaceItemInstance::From(shown)->Close();
}

void Project::AdoptUniverse(std::shared_ptr<Sdk::IUniverseInfo> universe, const QString& missing) {
  if (!universe) throw ArgumentException("universe");
  _description.MissingUniverse = QString(missing);
  _description.Universe = std::move(universe);
  _universeDrive = driveOf(*UniverseInfo());
  const auto shared = std::make_shared<MetadataContainer>(Settings.SharedMetadata);
  shared->SetJsonObject(shared->GetInternalStore());  // Its member "*" is for all items.
  _universe = MakeShared<ItemUniverseSource>(UniverseInfo()->Name(), UniverseInfo()->StorageFolder(), shared);
}

bool Project::IsUniverseOnItsDrive() const { return driveOf(*UniverseInfo()) == _universeDrive; }

bool Project::IsDemo() const { return UniverseInfo()->IsDemo(); }

// Its items.

std::shared_ptr<Item> Project::UniverseRootItem() const { return _universe ? _universe->RootItem() : nullptr; }
const std::vector<DamagedFile>& Project::DamagedFiles() const { return _universe->DamagedFiles(); }
Project::Items Project::IntegratedToolboxItems() const { return contentOf(_environment.IntegratedToolbox.get()); }
Project::Items Project::LocalToolboxItems() const {
  return contentOf(_universe ? _universe->ToolboxSource().get() : nullptr);
}
const ObservableCollection<std::shared_ptr<Item>>& Project::ImportedItems() const { return _imported->Items(); }

std::shared_ptr<Item> Project::TryFindItem(const ItemAddress& address) {
  if (!_universe) return nullptr;
  const auto findIn = [&](const ItemSourceBase& source) {
    return source.TryFindItem(address.TypeId, address.RelativePath);
  };

  using enum ItemRelativeOriginType;
  switch (address.Origin) {
    case None:
    case Plugin: {
      const MetadataContainer metadata(address.Metadata);
      const auto parent = _universe->TryFindItem({}, address.ParentRelativePath);
      const auto item = _plugins->TryFindItem(address.TypeId, address.RelativePath, parent, &metadata);
      inheritFromUniverse(item);
      return item;
    }
    case Universe:
      return findIn(*_universe);
    case LocalToolbox:
      return findIn(*_universe->ToolboxSource());
    case GlobalToolbox:
      return nullptr;
    case IntegratedToolbox:
      return _environment.IntegratedToolbox ? findIn(*_environment.IntegratedToolbox) : nullptr;
    case Imported:
      return findIn(*_imported);
    case Captured:
      return findIn(*_captures);
    case External:
      throw NotSupportedException("Item origin External");
  }
  throw NotSupportedException("Item origin unknown");
}

std::shared_ptr<Item> Project::getOrCreatePluginItem(const std::type_info& extension, const QString& id,
                                                     const std::shared_ptr<Item>& context,
                                                     const MetadataContainer* metadata) {
  std::shared_ptr<Item> parent;
  if (context && context->Extension<Sdk::IPluginItemExtension>())
    parent = context->Parent() ? context->Parent() : context;
  const auto item = _plugins->GetOrCreateItem(extension, id, parent, metadata);
  inheritFromUniverse(item);
  return item;
}

void Project::inheritFromUniverse(const std::shared_ptr<Item>& pluginItem) const {
  const auto root = UniverseRootItem();
  if (root && pluginItem && !pluginItem->Parent())
    pluginItem->Metadata().SetParent(std::shared_ptr<const ItemMetadataContainer>(root, &root->Metadata()));
}

// Its changes. Instances and containers carry a mark of their own, which a revision takes over.

bool Project::hasMarks() const {
  return _data.Modified || std::ranges::any_of(_roots->AllAttached(), &ItemInstance::Modified);
}

bool Project::isModifiedSince(ProjectRevision revision) const { return _revision > revision || hasMarks(); }

ProjectRevision Project::MarkModified() { return _revision = ProjectRevision(quint64(_revision) + 1); }

ProjectRevision Project::TakeRevision() {
  bool hasTaken = std::exchange(_data.Modified, false);
  for (const auto& instance : _roots->AllAttached()) hasTaken |= instance->ResetModified();
  return hasTaken ? MarkModified() : _revision;
}

bool Project::NeedSaveAs() const {
  const auto source = UniverseInfo()->Source();
  const auto& package = LastSavedFileInfo();
  const bool isOnThisComputer = package && package->Store() == ProjectStore::Local;
  const bool isOutOfReach = source && source->Availability() != SourceAvailability::Available && !isOnThisComputer;
  const bool isExternal = package && package->IsExternal();
  // We would drop from its package what only the later version knows.
  return IsNew() || isOutOfReach || isExternal || IsFutureVersion() || Name().isEmpty();
}

Task<> Project::EnsureWorkspaceDataIsUpToDateAsync() {
  const auto self = shared_from_this();
  TimeSlice slice;
  for (const auto& instance : ItemInstanceContainer::List(RootInstances())) {
    co_await instance->EnsureDataIsUpToDateAsync();
    co_await slice.GiveWayAsync();
  }
  StoreGatheredData(*this);
}

Task<> Project::OnSavedAsync(ProjectRevision written, SavedAs saved) {
  const auto former = LastSavedFileInfo();
  _saved = std::max(_saved, written);
  _description.IsNew = _description.IsCrashed = _description.IsOutdated = _description.IsFutureVersion = false;
  _description.Name = saved.Name;
  _description.ProjectFile = saved.File;
  _description.Universe = saved.File->Universe();
  if (saved.File->Store() == ProjectStore::Universe) _universeDrive = driveOf(*UniverseInfo());
  if (!_description.Universe->IsEmpty()) _description.MissingUniverse.clear();
  _description.LastModifiedBy = saved.By;
  if (saved.IsNewPackage) _description.CreatedBy = saved.By;
  return WhenAll({_imported->ApplyPendingItemsAsync(written, former, saved.SharesFolder),
                  _captures->ApplyPendingItemsAsync(written, former, saved.SharesFolder)});
}

// Its end.

bool Project::IsImporting() const { return !arrivingIn(*this).empty(); }

Task<> Project::FinishImportsAsync(ItemProgressInfo progress) {
  const auto self = shared_from_this();
  Item::List items;
  for (int done = 0; !(items = arrivingIn(*this)).empty(); ++done) {  // More may have come meanwhile.
    const auto report = [&](const QString&, std::optional<double> fraction) {
      progress.Report(Res::Format("Project.Importing", items.front()->Name()),
                      (done + fraction.value_or(0)) / (done + double(items.size())));
    };
    report({}, {});
    co_await FailureOf(items.front()->EnsureLoadedAsync({report, progress.CancellationToken}));
    ThrowIfStopped(progress.CancellationToken);
    // The system may end the program meanwhile. What a cloud is still being sent would keep this busy for ever.
    if (_isClosed) throw OperationCanceledException();
  }
}

Task<> Project::RunAsync(ItemProgressInfo progress, RunningWork::Work work) {
  const auto self = shared_from_this();
  co_await _work.RunAsync(std::move(progress), std::move(work));
}

Task<> Project::CloseAsync(UnsavedImports imports) {
  const auto self = shared_from_this();
  if (std::exchange(_isClosed, true)) co_return;
  co_await _work.StopAsync();

  closeInstances();
  tellServices([](Sdk::IProjectService& service) { service.OnProjectExit(); });
  _services.clear();

  co_await Yield();  // Views end in the event loop, and may hold files open until then.
  co_await WhenAll({_imported->CloseAsync(imports), _captures->CloseAsync(imports)});
  _plugins->Clear();
  _universe.reset();
  _sourceMetadata.reset();
  _sourceBackground.reset();
  _thumbnail.clear();
}

void Project::closeInstances() {
  for (const auto& shown : std::exchange(_standby, {})) WorkspaceItemInstance::From(shown)->Close();
  if (const auto background = std::exchange(_background, {})) background->Close();
  while (!_workspace.IsEmpty()) {
    const auto last = WorkspaceItemInstance::From(_workspace[_workspace.Count() - 1]);
    last->Close();
    OnLeftBoard(last);  // Done already, unless it was in the middle of closing.
  }
  _history.Clear();
  _favorites.Clear();
  for (const auto& instance : ItemInstanceContainer::List(RootInstances())) instance->Close();
  _byId.clear();
  _instanceCounts.clear();
}

}  // namespace Ivra::Core::UI
