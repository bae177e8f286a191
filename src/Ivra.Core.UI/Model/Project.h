#pragma once
#include "Ivra.Core.UI/Model/Import/MissingFile.h"
#include "Ivra.Core.UI/Model/WorkspaceItemInstance.h"
#include "Ivra.Core/Items/ItemRelativeOrigin.h"
#include "Ivra.Framework/Core/Collections/ReadOnlyObservableCollection.h"
#include "Ivra.Sdk/Board/BoardTransform.h"
#include "Ivra.Sdk/Project/IProjectService.h"

namespace Ivra::Core {
struct DamagedFile;
class ItemStoreSourceBase;
class ItemUniverseSource;
class ResourceService;
}  // namespace Ivra::Core

namespace Ivra::Framework {
class HttpClientService;
}

namespace Ivra::Core::UI {

class ItemCapturesSource;
class ItemImportSourceBase;
class ItemImportedSource;
class ItemPluginSource;

/// What is known of a project before it is opened. A new one has only its universe.
struct ProjectDescription {
  std::shared_ptr<Sdk::IUniverseInfo> Universe;
  std::shared_ptr<Sdk::IProjectFileInfo> ProjectFile;
  bool IsNew = true;
  bool IsCrashed = false;
  bool IsOutdated = false;
  bool IsFutureVersion = false;
  bool IsKioskDefault = false;
  QString Name;
  /// The identifier of its own universe, where that cannot be found. `Universe` is an empty one meanwhile.
  QString MissingUniverse;
  /// Where it is invalid, now.
  QDateTime CreationTime;
  UserInfos CreatedBy;
  UserInfos LastModifiedBy;
};

/// The application's settings, as far as a project follows them.
struct ProjectSettings {
  /// What all universes have in their metadata.
  JsonObject SharedMetadata;
  int MaxImportFileNameLength = 30;
  /// Files imported in earlier sessions stay unlisted until the next import.
  bool DisableImported = false;
  bool DisableHistory = false;
  /// Others use this computer too: cloud files are streamed rather than kept.
  bool IsSharedMode = false;
};

/// What the application lends to a project.
struct ProjectEnvironment {
  std::shared_ptr<const ResourceService> Resources;
  /// Downloads what is imported from the web.
  std::shared_ptr<Framework::HttpClientService> Http;
  /// Width over height: decides which of a universe's backgrounds is chosen.
  double ScreenAspectRatio = 0;
  /// The templates that all projects share; may be null.
  std::shared_ptr<ItemStoreSourceBase> IntegratedToolbox;
};

/// How a stored instance names its item.
struct ItemAddress {
  ItemRelativeOriginType Origin = ItemRelativeOriginType::None;
  QString TypeId;
  QString RelativePath;
  /// These two serve plug-in items, which are made when they are asked for.
  QString ParentRelativePath;
  JsonObject Metadata;
};

/// What a stored project names, and what cannot be found now. It may be back tomorrow: it is not shown, and goes back
/// into every save and backup as it was stored.
struct MissingContent {
  /// What the user misses. The instances lie in the `Missing` of whatever they are attached to.
  QSet<QString> Items;
  /// Some of these were closed with work on them before a crash. That is in no save.
  bool HoldClosedWork = false;
  /// What lay in sight on missing items is shown there, and belongs to their records for as long as nobody moves it. By
  /// the ids of the instances.
  QHash<QString, std::optional<Sdk::BoardTransform>> LeftBehind;
  /// Of imported files.
  std::vector<JsonObject> References;
  /// The names of items that were still being imported when the project was last closed, until their user knows.
  QStringList InterruptedImports;
  std::vector<MissingFile> Files;
  /// Their record could not be read when the project was opened, and a save into the same place must not replace it.
  bool AreFilesUnread = false;
  /// Some of these were there again when the project was opened, and only the next save makes them part of it.
  bool AreFilesBack = false;

  /// Which imported, or which captured, files `Items` and `References` ask for.
  QStringList FilesOf(ItemRelativeOriginType origin) const;
};

/// A moment in a project's changes. Later ones are greater.
enum class ProjectRevision : quint64 {};

enum class UnsavedImports { Discard, Keep };

/// One opening of a project: `InitializeAsync`, restoring what was stored, `PrepareWorkspaceAsync`, the work, and
/// `CloseAsync`.
///
/// Whoever writes it takes a revision in the same turn of the event loop as the snapshot, and hands that back on
/// success. What changed meanwhile stays unsaved, and after a failure there is nothing to undo:
///
///     co_await project->EnsureWorkspaceDataIsUpToDateAsync();
///     const ProjectRevision revision = project->TakeRevision();
///     co_await write(snapshotOf(*project));
///     co_await project->OnSavedAsync(revision, {name, file, users});
class Project final : public IProject, public std::enable_shared_from_this<Project> {
 public:
  using ShownFrom = WorkspaceItemInstance::ShownFrom;

  static std::shared_ptr<Project> Create(ProjectDescription description, ProjectEnvironment environment,
                                         ProjectSettings settings = {});
  /// The class behind the contract: there is no other.
  static std::shared_ptr<Project> From(const std::shared_ptr<IProject>& project) {
    return std::static_pointer_cast<Project>(project);
  }

  /// For `Create`.
  Project(ProjectDescription description, ProjectEnvironment environment, ProjectSettings settings);
  ~Project() override;

  /// Its owner keeps them current.
  ProjectSettings Settings;
  /// It is opened in kiosk mode, where visitors work on it. Nobody may recover that.
  bool IsKiosk = false;
  const ProjectEnvironment& Environment() const { return _environment; }

  // What it is (Project.cpp).

  const QString& Name() const override { return _description.Name; }
  void SetName(const QString& name) { _description.Name = name; }
  /// Its package has been read, or renamed.
  void SetFile(std::shared_ptr<Sdk::IProjectFileInfo> file) { _description.ProjectFile = std::move(file); }
  const std::shared_ptr<Sdk::IUniverseInfo>& UniverseInfo() const override { return _description.Universe; }
  const std::shared_ptr<Sdk::IProjectFileInfo>& LastSavedFileInfo() const override { return _description.ProjectFile; }
  bool IsNew() const override { return _description.IsNew; }
  bool IsCrashed() const override { return _description.IsCrashed; }
  /// For one that was only closed to be opened again, with nothing to save.
  void ForgetCrash() { _description.IsCrashed = false; }
  /// These two are explained at `ProjectInfo`.
  bool IsOutdated() const { return _description.IsOutdated; }
  /// Its user knows.
  void ForgetOutdated() { _description.IsOutdated = false; }
  bool IsFutureVersion() const { return _description.IsFutureVersion; }
  bool IsKioskDefault() const override { return _description.IsKioskDefault; }
  bool IsDemo() const override;
  const QDateTime& CreationTime() const override { return _description.CreationTime; }
  const QDateTime& EnterTime() const override { return _enterTime; }
  const UserInfos& CreatedBy() const override { return _description.CreatedBy; }
  const UserInfos& LastModifiedBy() const override { return _description.LastModifiedBy; }
  const QByteArray& Thumbnail() const override { return _thumbnail; }
  void SetThumbnail(QByteArray picture) { _thumbnail = std::move(picture); }
  /// Empty unless its universe is missing.
  const QString& MissingUniverse() const { return _description.MissingUniverse; }
  /// Whether this is recovered work that waits for its universe, as only the session has all of it. On a shared
  /// computer nothing waits.
  bool AwaitsUniverse() const {
    const bool isInNoPackage = Missing.HoldClosedWork || (IsCrashed() && !LastSavedFileInfo());
    return isInNoPackage && !MissingUniverse().isEmpty() && !Settings.IsSharedMode;
  }
  /// Only before `InitializeAsync`. `missing` is the identifier of its own, where the universe stands in for that.
  void AdoptUniverse(std::shared_ptr<Sdk::IUniverseInfo> universe, const QString& missing = {});
  /// Whether its folder is on the drive where it was as this was opened, or as it was last saved there.
  bool IsUniverseOnItsDrive() const;
  MissingContent Missing;

  // Its items (Project.cpp).

  std::shared_ptr<Item> UniverseRootItem() const override;
  /// The universe's settings and data files that cannot be read. Until the project is closed.
  const std::vector<DamagedFile>& DamagedFiles() const;
  Items IntegratedToolboxItems() const override;
  Items LocalToolboxItems() const override;
  const ObservableCollection<std::shared_ptr<Item>>& ImportedItems() const override;
  ItemImportedSource& Imported() const { return *_imported; }
  ItemCapturesSource& Captures() const { return *_captures; }
  /// Both.
  std::array<ItemImportSourceBase*, 2> ItemImportSources() const;
  /// Null where it is gone. Fails for an origin that no project can reach.
  std::shared_ptr<Item> TryFindItem(const ItemAddress& address);

  // Its changes, and its end (Project.cpp).

  bool ModifiedSinceLastSave() const override { return isModifiedSince(_saved); }
  bool ModifiedSinceLastAutoBackup() const { return isModifiedSince(_backedUp); }
  bool NeedSaveAs() const override;
  /// For a change that no instance and no data container knows of. Gives the first revision that holds it.
  ProjectRevision MarkModified();
  /// Holds every change so far, but for ink that is not serialised yet.
  ProjectRevision TakeRevision();

  /// Serialises all ink.
  Task<> EnsureWorkspaceDataIsUpToDateAsync();
  void OnBackup(ProjectRevision written) { _backedUp = std::max(_backedUp, written); }
  /// There is none any more, and the next is due.
  void OnBackupLost() { _backedUp = {}; }
  /// Nothing up to now needs saving: for a project that has just been opened.
  void MarkUnmodified() { _saved = _backedUp = TakeRevision(); }

  struct SavedAs {
    QString Name;
    std::shared_ptr<Sdk::IProjectFileInfo> File;
    UserInfos By;
    bool IsNewPackage = false;
    bool SharesFolder = false;
  };
  /// It is no longer new or crashed, and belongs to the file's universe. Its imports are its own, and the files of
  /// removed items are deleted, unless another project in its folder may need them.
  Task<> OnSavedAsync(ProjectRevision written, SavedAs saved);

  /// Some file is still on its way into the project, for the board or not. Closing would cancel that.
  bool IsImporting() const;
  /// Waits for all of them. One that cannot arrive is no failure here: its item tells of it.
  Task<> FinishImportsAsync(ItemProgressInfo progress = {});

  /// Runs long work that closing stops, and waits for.
  Task<> RunAsync(ItemProgressInfo progress, RunningWork::Work work);
  /// Stops its work and waits for it, closes all instances, dismisses the services, and lets go of its items.
  /// Imports are kept for a session that will be opened again.
  Task<> CloseAsync(UnsavedImports imports = UnsavedImports::Discard);
  bool IsClosed() const { return _isClosed; }

  // Opening it (ProjectPreparation.cpp).

  /// Discovers the items of the universe, and the imported and captured ones.
  Task<> InitializeAsync(ItemProgressInfo progress = {});
  /// Prepares what the first screen needs, and settles background and theme.
  Task<> PrepareWorkspaceAsync(ItemProgressInfo progress = {});
  /// Lets the service enter, and keeps it until the project closes.
  void AddProjectService(std::shared_ptr<Sdk::IProjectService> service);
  /// Prepares all items and downloads all cloud files, one at a time.
  void StartBackgroundItemsPreparation(ItemProgressInfo progress = {});

  WorkspaceItemInstances StandbyItemInstances() const override { return _standby; }
  const Framework::Theme& Theme() const override { return _theme; }
  const std::optional<Sdk::ChromakeyTheme>& Chromakey() const override { return _chromakey; }
  std::shared_ptr<IWorkspaceItemInstance> BackgroundItemInstance() const override { return _background; }
  std::vector<std::shared_ptr<Resource>> BackgroundResources() const override;
  std::shared_ptr<Resource> SourceBackground() const override { return _sourceBackground; }

  // Its instances (ProjectWorkspace.cpp).

  const ObservableCollection<std::shared_ptr<IWorkspaceItemInstance>>& Workspace() const override { return _workspace; }
  WorkspaceItemInstances AllWorkspaceInstances() const override;
  const ObservableCollection<std::shared_ptr<IItemInstance>>& History() const override { return _history; }
  const ObservableCollection<std::shared_ptr<IItemInstance>>& Favorites() const override { return _favorites; }
  /// For a view in which the user reorders them.
  Framework::ReadOnlyObservableCollection<std::shared_ptr<IItemInstance>>& ReorderableFavorites() {
    return _reorderableFavorites;
  }
  /// Those that are attached to no page, in the order of their coming.
  const ItemInstanceContainer::List& RootInstances() const { return _roots->Attached(); }
  ItemInstanceContainer& Root() const { return *_roots; }
  ItemInstances AllInstances() const override;
  /// In any letter case; null where there is none.
  std::shared_ptr<ItemInstance> TryGetItemInstance(const QString& id) const;
  /// What shows it on the board, at any depth; or null.
  std::shared_ptr<WorkspaceItemInstance> FindWorkspaceInstance(const IItemInstance& instance) const;
  bool IsRootWorkspaceInstance(const IItemInstance& instance) const { return _onBoard.contains(&instance); }

  /// An instance on that page, or else a root instance. It is not shown yet.
  std::shared_ptr<ItemInstance> CreateInstance(const std::shared_ptr<Item>& item, ItemInstanceSetup setup = {},
                                               const std::shared_ptr<ItemInstancePage>& page = {});
  std::shared_ptr<IItemInstance> CreateItemInstance(const std::shared_ptr<Item>& item,
                                                    const std::shared_ptr<IItemInstancePage>& page = {},
                                                    JsonObject data = {}) override;

  /// Puts it on the board, also if it is there already. It leaves the history, or the page that it was attached to.
  std::shared_ptr<WorkspaceItemInstance> CreateWorkspaceInstance(const std::shared_ptr<IItemInstance>& instance,
                                                                 ShownFrom source = {});
  std::shared_ptr<WorkspaceItemInstance> CreateWorkspaceInstance(const std::shared_ptr<Item>& item,
                                                                 ShownFrom source = {}, ItemInstanceSetup setup = {});
  /// Brings it into view where it is: an attached instance by showing its parent at the right page.
  /// Null while that parent is not prepared.
  std::shared_ptr<WorkspaceItemInstance> GetOrCreateWorkspaceInstance(const std::shared_ptr<IItemInstance>& instance,
                                                                      ShownFrom source = {});
  /// The same for the first instance of the item; where it has none, a new one with that data.
  std::shared_ptr<WorkspaceItemInstance> GetOrCreateWorkspaceInstance(const std::shared_ptr<Item>& item,
                                                                      ShownFrom source = {}, JsonObject data = {});
  /// A deep copy, on the board.
  Task<std::shared_ptr<WorkspaceItemInstance>> DuplicateWorkspaceInstanceAsync(
      std::shared_ptr<IWorkspaceItemInstance> original, ShownFrom source = {});
  /// Closes it. Its instance goes to the history, stays as a favourite, or ends.
  void RemoveFromWorkspace(std::shared_ptr<IWorkspaceItemInstance> shown);

  /// Fails for an attached instance. One may be listed twice.
  void AddToFavorites(const std::shared_ptr<IItemInstance>& instance);
  /// With both, an instance ends when nothing shows or lists it any more. A favourite with people's work on it goes to
  /// the history first.
  void RemoveFromFavorites(std::shared_ptr<IItemInstance> instance);
  void RemoveFromHistory(std::shared_ptr<IItemInstance> instance);
  /// For restoring: at the end of the history, and no change.
  void AddToHistory(const std::shared_ptr<IItemInstance>& instance);

  /// The top-level instance that was touched last, itself or in a child; null once it is closed.
  std::shared_ptr<IWorkspaceItemInstance> LastManipulated() const;
  /// The same, or its child that was touched; that counts until it is closed.
  std::shared_ptr<IWorkspaceItemInstance> LastTouched() const;
  void SetLastManipulated(const std::shared_ptr<IWorkspaceItemInstance>& shown);
  const Ink::Ink& DefaultInk() const override { return _defaultInk; }
  void SetDefaultInk(const Ink::Ink& ink) override;

  // How its instances and sources keep it informed.
  void OnEnteredBoard(const std::shared_ptr<WorkspaceItemInstance>& shown);
  void OnLeftBoard(const std::shared_ptr<WorkspaceItemInstance>& shown);
  void OnInstanceAttached(const std::shared_ptr<ItemInstance>& instance);
  void OnInstanceClosing(const ItemInstance& instance);
  void OnInstanceClosed(const std::shared_ptr<ItemInstance>& instance);
  /// Closes all that shows the item.
  void OnItemRemoved(const std::shared_ptr<Item>& item);

  // Its values (ProjectValues.cpp).

  MetadataContainer& Data() const override { return _data; }
  /// For restoring: replaces all values, and is no change.
  void SetData(JsonObject values);
  const MetadataContainer& UniverseData() const override;
  const MetadataContainer& UniverseMetadata() const override;

  /// Of two with one key the later counts. A project without an author gets the current user.
  void AddDataProviders(const std::vector<std::shared_ptr<IDataProvider>>& providers);
  /// As each provider knows them.
  UserInfos CurrentUsers() const;
  QString Key() const override { return Sdk::DataProviderKeys::Project; }
  QVariant FindValue(const QString& name, QMetaType wanted) const override;

 private:
  std::shared_ptr<Item> getOrCreatePluginItem(const std::type_info& extension, const QString& id,
                                              const std::shared_ptr<Item>& context,
                                              const MetadataContainer* metadata) override;
  void inheritFromUniverse(const std::shared_ptr<Item>& pluginItem) const;
  bool isModifiedSince(ProjectRevision revision) const;
  bool hasMarks() const;
  void closeInstances();

  Task<> discoverItemsAsync(ItemProgressInfo progress);
  Task<> prepareFirstScreenAsync(ItemProgressInfo progress);
  Task<> prepareAllItemsAsync(ItemProgressInfo progress, bool inBackground);
  Task<> initializeBackgroundAsync(ItemProgressInfo progress);
  Task<> initializeThemeAsync(ItemProgressInfo progress);
  Task<Framework::Theme> chooseThemeAsync();
  Task<> initializeStandbyAsync(ItemProgressInfo progress);
  void populateShowOnStartWorkspaceInstance();
  bool preloadUniverseItems() const { return UniverseMetadata().GetValue("preload", false); }

  std::shared_ptr<ItemInstance> duplicateInstance(const IItemInstance& original,
                                                  const std::shared_ptr<ItemInstancePage>& page);
  bool isUsed(const std::shared_ptr<IItemInstance>& instance) const;
  void closeIfUnused(const std::shared_ptr<IItemInstance>& instance);
  void tellServices(const std::function<void(Sdk::IProjectService&)>& tell) const;

  void visitData(const QString& expression, const Item* context, const DataVisitor& visitor) const override;
  const IDataProvider* findProvider(const QString& key) const;

  const ProjectEnvironment _environment;
  ProjectDescription _description;
  QDateTime _enterTime;
  QByteArray _thumbnail;
  mutable MetadataContainer _data;
  QMap<QString, std::shared_ptr<IDataProvider>> _providers;
  std::vector<std::shared_ptr<Sdk::IProjectService>> _services;

  std::shared_ptr<const MetadataContainer> _sourceMetadata;
  std::shared_ptr<ItemUniverseSource> _universe;  // Null once the project is closed.
  quint64 _universeDrive = 0;
  std::shared_ptr<ItemImportedSource> _imported;
  std::shared_ptr<ItemCapturesSource> _captures;
  std::shared_ptr<ItemPluginSource> _plugins;

  std::shared_ptr<ItemInstanceContainer> _roots = std::make_shared<ItemInstanceContainer>();
  ObservableCollection<std::shared_ptr<IWorkspaceItemInstance>> _workspace;
  ObservableCollection<std::shared_ptr<IItemInstance>> _history;
  ObservableCollection<std::shared_ptr<IItemInstance>> _favorites;
  Framework::ReadOnlyObservableCollection<std::shared_ptr<IItemInstance>> _reorderableFavorites{_favorites};
  std::weak_ptr<WorkspaceItemInstance> _lastManipulated;
  std::weak_ptr<WorkspaceItemInstance> _lastTouched;
  // So that no operation on one instance has to look at all others.
  QHash<QString, std::weak_ptr<ItemInstance>> _byId;  // In lower case.
  QHash<const Item*, int> _instanceCounts;
  QMultiHash<const IItemInstance*, WorkspaceItemInstance*> _onBoard;
  QHash<const IWorkspaceItemInstance*, ProjectRevision> _enteredAt;  // The workspace is in this order.

  WorkspaceItemInstances _standby;
  std::shared_ptr<WorkspaceItemInstance> _background;
  std::shared_ptr<Resource> _sourceBackground;
  Framework::Theme _theme;
  std::optional<Sdk::ChromakeyTheme> _chromakey;
  Ink::Ink _defaultInk;

  ProjectRevision _revision{1}, _backedUp = _revision, _saved = _revision;
  RunningWork _work;
  bool _isClosed = false;
  Subscription _favoritesChanging;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::ItemAddress, Core::UI::Project, Core::UI::ProjectDescription, Core::UI::ProjectRevision,
    Core::UI::ProjectSettings, Core::UI::UnsavedImports;
}
