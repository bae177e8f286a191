#pragma once

#include "Ivra.Core.UI/Storage/PackageFate.h"
#include "Ivra.Core.UI/Storage/ProgressInfo.h"
#include "Ivra.Core.UI/Storage/StorageSettings.h"
#include "Ivra.Framework/Core/Async/AsyncLock.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::Core {
class ItemIntegratedSource;
}

namespace Ivra::Core::UI {

class Project;
class Session;
class SessionFolder;

/// The universe of that identifier ("Local//Sales"), or null. For "…/_emptyUniverse" the source's empty one will do.
using FindUniverse = std::function<Task<std::shared_ptr<IUniverseInfo>>(QString uid)>;

/// Work that a crash has left, and that is not recovered by itself: the program has ended twice with it, it is damaged,
/// or others use the computer too. It stays until its user opens or discards it.
struct SetAsideWork {
  /// Empty where it has none, or that cannot be read.
  QString Name;
  QDateTime ChangedAt;
  /// No other program takes it while this lives.
  std::shared_ptr<SessionFolder> Session;
};

struct SaveOptions {
  /// Store and universe count only where the project gets a new folder.
  ProjectStore Store = ProjectStore::Local;
  /// "Save as": a new project of that name. The package that it had stays as it is.
  std::optional<QString> NewName;
  /// The one that it belongs to afterwards, as a rule a copy of its own in another source. Null keeps its own.
  std::shared_ptr<IUniverseInfo> Universe;
  /// As `LookAtPackageAsync` gave it, and its user has agreed to replace it. Null where nobody was asked.
  std::shared_ptr<IProjectFileInfo> Replaced = {};
};

/// Somebody else has changed the package that a save was to replace. Nothing is written: its user has to be asked.
class PackageChangedException final : public IOException {
 public:
  PackageChangedException();
};

/// The one that knows where projects lie:
///
///     <universe>/_projects/<project>/                                   <name>.kova, imported/, captures/
///     <local data>/projects/<source's hash>/<universe>/_projects/<project>/      the same
///     <temporary data>/sessions/<time>/                                 the open project, in case the program dies
///
/// Wherever an operation is cut short, the old package or the new one is whole. What concerns the open project runs
/// one call after the other, in the order of the calls. Only backups go on while a save takes its time.
class AppStorageService {
 public:
  /// `builtIn` holds "DefaultTemplates", `installed` "DemoContents".
  explicit AppStorageService(ReadStorageSettings settings = DefaultStorageSettings,
                             FilePath builtIn = FilePath(":/Ivra/UI"),
                             FilePath installed = Platform::ApplicationPackage::InstalledLocation());

  // Projects are found through their universes. These are for others (Projects/Listing.cpp).

  /// It belongs to the universe that it names if that is found, else to the empty one.
  Task<ProjectInfo> ReadExternalPackageAsync(std::shared_ptr<IIvraFile> file, FindUniverse findUniverse = {});

  /// What was saved on this computer for drives that are not among the sources, and may be lost. It is given to the
  /// universe, which is an empty one.
  static Task<std::vector<std::shared_ptr<IProjectFileInfo>>> GetProjectsOfDrivesAwayAsync(
      std::shared_ptr<IUniverseInfo> universe, std::vector<std::shared_ptr<IUniverseSource>> sources);

  // Saving (Projects/Saving.cpp).

  /// What the next save would meet. For a project that was named before its first save, another one that has its name.
  /// For recovered work without its package only whether that was deleted from its disk.
  Task<PackageNews> LookAtPackageAsync(std::shared_ptr<Project> project);
  /// All of it: serialises the ink, writes, and tells the project that it is saved. After a failure nothing has
  /// changed: a `PackageChangedException` where somebody else was quicker, a `FolderGoneException` where the project
  /// was deleted. A universe without a folder gets that of its source's empty universe.
  Task<std::shared_ptr<IProjectFileInfo>> SaveProjectAsync(std::shared_ptr<Project> project, SaveOptions options = {},
                                                           StoreProgressInfo progress = {});

  // Keeping house (Projects/Managing.cpp).

  /// Package and folder get the name. Of an external one only the package is touched.
  Task<ProjectInfo> RenameProjectAsync(ProjectInfo project, QString newName);
  /// The open project follows. Its folder keeps its name, since its items read from there.
  Task<ProjectInfo> RenameProjectAsync(std::shared_ptr<Project> project, QString newName);
  /// Projects on this computer lie under their universe's name, and follow it when it gets another one.
  static Task<> FollowUniverseAsync(std::shared_ptr<IUniverseInfo> before, std::shared_ptr<IUniverseInfo> now);
  /// Whether some of the source's are on this computer alone. Nobody finds them once it is no location any more.
  static Task<bool> HasLocalProjectsAsync(std::shared_ptr<IUniverseSource> source);
  /// A package that carries the imported and captured files. It stays for a day at least.
  Task<std::shared_ptr<IProjectFileInfo>> CreateTempExportProjectFileAsync(std::shared_ptr<IProjectFileInfo> file);
  /// Empties the application's temporary folder, but for sessions, uploads, and the packages of the last hour.
  Task<> ClearTemporaryFolderAsync();

  // The open project's session (Projects/Sessions.cpp).

  /// Unpacks it into a new session, which is unsafe: if the program dies now, it is not offered again. A recovered
  /// project goes on in its old one. After a failure nothing has changed.
  Task<> PrepareCurrentProjectAsync(std::shared_ptr<Project> project, std::stop_token token = {});
  /// After the project's `InitializeAsync`: brings its instances back.
  Task<> LoadCurrentProjectStateAsync(std::shared_ptr<Project> project, ItemProgressInfo progress = {});
  /// The backup, all of it: serialises the ink, writes, and calls the project's `OnBackup`.
  /// This and the mark do nothing for a project that is closed, or whose session is not the current one.
  Task<> WriteCurrentProjectStateAsync(std::shared_ptr<Project> project);
  Task<> MarkCurrentProjectAsSafeAsync(std::shared_ptr<Project> project);
  /// Deletes the session of a project that was closed; never fails. To keep a session, mark it safe, close the
  /// project, and don't call this. Work that was recovered but never opened is kept for the next start.
  Task<> ClearCurrentProjectAsync();
  /// While no project is open: the session that was just kept, else the latest safe one that no program is using,
  /// ready to be opened; or `chosen`. Where its universe or its package is gone, or the package was changed since, it
  /// counts as never saved.
  Task<std::optional<ProjectInfo>> RecoverLastProjectAsync(FindUniverse findUniverse,
                                                           std::optional<SetAsideWork> chosen = {});
  /// Deletes what a kiosk's visitors have left where the program has died, and on a shared computer all that was shown
  /// and handed out. Never fails.
  Task<> ForgetVisitorsAsync();
  /// The latest first.
  Task<std::vector<SetAsideWork>> GetSetAsideWorkAsync();
  Task<> DiscardSetAsideAsync(SetAsideWork work);

  // What comes with the application (AppStorageService.cpp).

  const std::shared_ptr<ItemIntegratedSource>& DefaultTemplatesItemsSource() const { return _templates; }
  /// After the plug-ins have registered their kinds.
  Task<> PopulateDefaultTemplatesItemsSourceAsync();
  /// The samples in that language ("fr"), or else in English. Null where there are none.
  Task<std::shared_ptr<IIvraFolder>> GetPackageDemoContentsRootFolderAsync(QString language);
  /// Replaces universes of the same names, but for the projects in them.
  Task<> ExtractSampleUniversesAsync(std::shared_ptr<IIvraFolder> demoFolder, std::shared_ptr<IUniverseSource> source,
                                     StoreProgressInfo progress = {});

 private:
  /// Null unless the project is open, and the current session is its own.
  std::shared_ptr<Session> sessionOf(const Project& project) const;

  ReadStorageSettings _settings;
  FilePath _installed;
  std::shared_ptr<ItemIntegratedSource> _templates;
  std::shared_ptr<Session> _session;
  AsyncLock _packageLock;  // Taken before the other.
  AsyncLock _sessionLock;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::AppStorageService, Core::UI::FindUniverse, Core::UI::PackageChangedException, Core::UI::SaveOptions,
    Core::UI::SetAsideWork;
}
