#include "Ivra.Core.UI/Services/App/Saving.h"

#include "Ivra.Core.UI/Model/Import/UniqueName.h"
#include "Ivra.Core.UI/Model/PendingInput.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Sdk/Services/IRenderService.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"AppService"};
constexpr int ThumbnailSize = 250;
constexpr double ThumbnailQuality = 0.75;
constexpr Milliseconds ThumbnailPatience = 10s;  // A picture on the board may lie on a share that has fallen silent.

ProjectStore firstOf(ProjectStore stores) {
  using enum ProjectStore;
  for (const ProjectStore store : {Universe, Local, Usb, Cloud})
    if (static_cast<int>(stores) & static_cast<int>(store)) return store;
  return Disabled;
}

/// A share that is not mounted leaves an empty folder, as a location that was just picked. Fails where the project was
/// in it. In documents, that may be said by a package from another computer.
Task<> requireAsync(std::shared_ptr<IUniverseSource> destination, std::shared_ptr<Project> project) {
  const bool wasSaved = project->MissingUniverse().isEmpty() && !project->Name().isEmpty();
  const QString universe = wasSaved ? project->UniverseInfo()->UId() : project->MissingUniverse();
  const bool wasInIt = universe.startsWith(destination->UId() + u'/');
  if (!wasInIt || destination->Origin() != UniverseOrigin::CustomUserLocalLocation) co_return;
  const auto folder = co_await destination->GetFolderAsync();
  if (co_await LookForAsync(folder->Path() / StorageNames::EmptyUniverseFolder) == Presence::OutOfReach)
    throw FileNotFoundException(Res::Format("Storage.PlaceIsGone", destination->Name()));
}

/// What stands for that universe in the destination.
Task<std::shared_ptr<IUniverseInfo>> ensureSaveDestinationAsync(std::shared_ptr<IUniverseInfo> universe,
                                                                std::shared_ptr<IUniverseSource> destination,
                                                                StoreProgressInfo progress) {
  if (universe->IsEmpty()) co_return co_await destination->GetOrCreateEmptyUniverseAsync();
  if (universe->Source()->UId() == destination->UId()) co_return universe;
  if (const auto namesake = co_await destination->GetUniverseAsync(universe->Name())) co_return namesake;

  logger.Info("Universe not found in selected source " + destination->UId() + ", copying");
  progress.Report(Res::Format("AppService.CopyingUniverse", destination->Name()));
  const auto copy = co_await universe->CopyToAsync(destination, progress.ForCopying());
  progress.OnStoreItemOperation(nullptr);
  co_return copy;
}

Task<> updateThumbnailAsync(std::shared_ptr<Project> project) {
  const auto renderer = TryResolve<IRenderService>();  // There is none without a window.
  if (!renderer) co_return;
  const QImage board =
      co_await renderer->RenderCurrentWorkspaceViewAsync(project->Workspace().Snapshot(), ThumbnailSize);
  if (!board.isNull()) project->SetThumbnail(co_await ToJpegAsync(board, std::nullopt, ThumbnailQuality));
}

}  // namespace

Task<PackageNews> Saving::LookAtPackageAsync() const {
  return Resolve<AppStorageService>()->LookAtPackageAsync(_life.RequireProject());
}

Task<> Saving::SaveCurrentProjectAsync(ProjectStore store, std::optional<ProjectSaveOptions> options,
                                       UIProgress progress, std::shared_ptr<IProjectFileInfo> replaced) const {
  const auto life = _life.shared_from_this();
  const std::shared_ptr<Project> project = life->RequireProject();
  const auto user = UserAction::Current();
  const StoreProgressInfo report{.Sink = progress, .CancellationToken = user ? user->Canceled : std::stop_token()};
  StorePendingInput(*project);

  SaveOptions save{.Store = firstOf(options ? options->Store : store), .Replaced = replaced};
  if (options) save.NewName = options->Name;
  if (options && options->Destination && save.Store == ProjectStore::Universe) {
    co_await requireAsync(options->Destination, project);
    save.Universe = co_await ensureSaveDestinationAsync(project->UniverseInfo(), options->Destination, report);
  } else if (options && options->Destination && project->UniverseInfo()->IsEmpty())
    save.Universe = options->Destination->EmptyUniverse();  // Where the user will look for it.

  const auto thumbnail = WithTimeout(updateThumbnailAsync(project), ThumbnailPatience, "A picture does not come.");
  if (const auto failure = co_await FailureOf(thumbnail))
    logger.Error("Failed to render the project's thumbnail, saving without it", failure);

  Logger("ProjectService").Info("Saving project (" + NameOf(save.Store) + ")");
  co_await Resolve<AppStorageService>()->SaveProjectAsync(project, save, report);
  life->UpdateLoggingContext();
  QStringList deleted, outOfReach;
  for (const MissingFile& file : project->Missing.Files)
    (file.IsDeleted ? deleted : outOfReach).append(PlainName(FilePath(file.Name).Name()));
  if (!deleted.isEmpty()) TellNotice(Res::Format("AppService.SavedWithoutDeleted", deleted.join(", ")));
  if (!outOfReach.isEmpty()) TellNotice(Res::Format("AppService.SavedWithout", outOfReach.join(", ")));
}

Task<ProjectInfo> Saving::RenameProjectAsync(ProjectInfo stored, QString name) const {
  return Resolve<AppStorageService>()->RenameProjectAsync(std::move(stored), name);
}

Task<ProjectInfo> Saving::RenameProjectAsync(std::shared_ptr<IProject> open, QString name) const {
  return Resolve<AppStorageService>()->RenameProjectAsync(Project::From(open), name);
}

}  // namespace Ivra::Core::UI
