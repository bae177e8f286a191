// From a path or a file to a project on the board.
#include "Ivra.Core.UI/Model/BackgroundHelper.h"
#include "Ivra.Core.UI/Model/Import/ItemImportedSource.h"
#include "Ivra.Core.UI/Services/Accounts/AccountService.h"
#include "Ivra.Core.UI/Services/App/ProjectLife.h"
#include "Ivra.Core.UI/Services/Settings/SettingsService.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core.UI/Storage/Package/ProjectStateData.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseInfo.h"
#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Core/Sources/ItemIntegratedSource.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Services/Analytics/IvraAnalyticsData.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"
#include "Ivra.Sdk/Activities/ICoreActivitiesService.h"
#include "Ivra.Sdk/Services/IPlatformService.h"

namespace Ivra::Core::UI {
namespace {

ProjectSettings projectSettingsOf(const ISettings& settings) {
  return {.SharedMetadata = settings.Get(Settings::Universes::SharedMetadata),
          .MaxImportFileNameLength = settings.Get(Settings::Storage::MaxImportFileNameLength),
          .DisableImported = settings.Get(Settings::Workspace::Ui::DisableImported),
          .DisableHistory = settings.Get(Settings::Workspace::Ui::DisableHistory),
          .IsSharedMode = settings.IsSharedMode()};
}

void adoptLooksOf(const Project& project) {
  const auto background = project.SourceBackground();
  Resolve<IUIService>()->UpdateShellBackgroundImage(background ? background->File() : nullptr, project.Theme());
}

/// Null while none is open.
void tellSettingsOf(const Project* project) {
  const auto source = project ? project->UniverseInfo()->Source() : nullptr;
  const QString id = source ? source->UId() : QString();
  Resolve<SettingsService>()->SetOpenProject(project ? std::optional(id) : std::nullopt);
}

/// In whose folder the stored project lies, or null. Its package may name another: the universe was renamed since, or
/// its location has another path on the computer that has saved it.
Task<std::shared_ptr<IUniverseInfo>> findUniverseAroundAsync(FilePath package) {
  const FilePath universe = package.Parent().Parent().Parent();
  for (const auto& source : Resolve<UniverseService>()->Sources().Snapshot()) {
    if (!std::dynamic_pointer_cast<LocalUniverseSource>(source)) continue;
    const auto location = co_await source->GetFolderAsync();
    if (location && location->Path() == universe.Parent()) co_return co_await source->GetUniverseAsync(universe.Name());
  }
  co_return nullptr;
}

}  // namespace

ProjectLife::ProjectLife()
    : _followingSettings(_settings->ParameterChanged.Subscribe([this](const QString&) {
        if (_current) _current->Settings = projectSettingsOf(*_settings);
      })) {}

// Finding.

Task<std::shared_ptr<IUniverseInfo>> ProjectLife::TryFindUniverseInfoAsync(QString path) const {
  return Resolve<UniverseService>()->TryFindUniverseByPathAsync(path);
}

Task<std::optional<ProjectInfo>> ProjectLife::TryFindProjectInfoAsync(QString path) const {
  const auto file = co_await Resolve<UniverseService>()->TryFindProjectByPathAsync(path);
  if (!file) co_return std::nullopt;
  co_return co_await file->GetProjectAsync();
}

Task<ProjectInfo> ProjectLife::TryReadExternalPackageAsync(std::shared_ptr<IIvraFile> file) const {
  const ProjectInfo external = co_await _storage->ReadExternalPackageAsync(file, findStoredUniverseAsync);
  // One of our own has its imported files beside it, and would open without them.
  const auto around = co_await findUniverseAroundAsync(file->Path());
  const auto search = (around ? around : external.Universe)->GetProjectFileAsync(file->Path().Parent().Name());
  const auto stored = co_await ResultOr(search, nullptr);
  if (!stored || stored->StorageFile()->Path().Parent() != file->Path().Parent()) co_return external;
  if (stored->StorageFile()->Path() == file->Path()) co_return co_await stored->GetProjectAsync();
  // A copy that somebody has made beside it, or the other version of a conflict.
  const auto copy = co_await ProjectFileInfo::CreateFromExternalAsync(file, stored->Universe());
  ProjectInfo project = co_await copy->GetProjectAsync();
  project.Name = copy->Name();
  co_return project;
}

Task<std::shared_ptr<IUniverseInfo>> ProjectLife::findStoredUniverseAsync(QString uid) {
  if (const auto nowhere = UniverseInfo::DefaultEmptyUniverse(); uid == nowhere->UId()) co_return nowhere;
  const auto universes = Resolve<UniverseService>();
  if (const auto found = co_await universes->TryFindUniverseByPathAsync(uid)) co_return found;
  const auto source = universes->GetSourceByPath(uid);
  co_return source && source->EmptyUniverse()->UId() == uid ? source->EmptyUniverse() : nullptr;
}

// Opening.

void ProjectLife::OpenProject(const ProjectInfo& project, JsonObject data) {
  logger.Info("Open project " + project.UId);
  open(ToDescription(project), std::move(data));
}

void ProjectLife::OpenNewProject(std::shared_ptr<IUniverseInfo> universe) { open({.Universe = std::move(universe)}); }

void ProjectLife::OpenDefaultProject(std::shared_ptr<IUniverseInfo> universe) {
  open({.Universe = std::move(universe), .IsKioskDefault = _settings->Get(Settings::Kiosk)});
}

void ProjectLife::open(ProjectDescription description, JsonObject data) {
  if (description.IsNew && !description.IsCrashed)
    logger.Info("Open new project with universe " + (description.Universe ? description.Universe->UId() : "empty"));
  if (!description.Universe) description.Universe = UniverseInfo::DefaultEmptyUniverse();

  const ProjectEnvironment environment{.Resources = Resolve<ResourceService>(),
                                       .Http = Resolve<Framework::HttpClientService>(),
                                       .ScreenAspectRatio = BackgroundHelper::ScreenAspectRatio(*Resolve<IUIService>()),
                                       .IntegratedToolbox = _storage->DefaultTemplatesItemsSource()};
  const auto project = Project::Create(std::move(description), environment, projectSettingsOf(*_settings));
  project->AddDataProviders(
      {Resolve<AccountService>(), Resolve<IMicrosoftAccountsService>(), Resolve<IPlatformService>()});
  setCurrentProject(project);
  _givenData = std::move(data);
}

Task<> ProjectLife::PrepareProjectAsync(ProjectPrepareInfo progress) {
  const auto self = shared_from_this();
  const std::shared_ptr<Project> project = RequireProject();
  UpdateLoggingContext();
  project->IsKiosk = _settings->Get(Settings::Kiosk);
  co_await settleUniverseAsync(project);
  tellSettingsOf(project.get());
  co_await _projects->PrepareProjectAsync(project, progress, _givenData);
  if (_current != project) throw OperationCanceledException();

  adoptLooksOf(*project);
  if (const auto activities = TryResolve<Sdk::ICoreActivitiesService>()) activities->OnProjectEntered(project);
  ProjectOpened.Raise();
  tellOfMissingContent(*project);
}

/// A stored project opens also while its universe is away, and has it again as soon as that is back.
Task<> ProjectLife::settleUniverseAsync(std::shared_ptr<Project> project) {
  const auto universe = project->UniverseInfo();
  const auto folder = universe->StorageFolder();
  const bool isStored = project->LastSavedFileInfo() || project->IsCrashed();
  if (isStored && folder && !co_await IsThereAsync(folder))
    project->AdoptUniverse(UniverseInfo::DefaultEmptyUniverse(), universe->UId());
  if (project->MissingUniverse().isEmpty()) co_return;
  if (const auto found = co_await findStoredUniverseAsync(project->MissingUniverse())) project->AdoptUniverse(found);
}

void ProjectLife::tellOfMissingContent(Project& project) {
  if (project.IsOutdated())
    tellOfRecovered(project, Res::Format("ProjectLoading.Outdated", project.Name()),
                    [&project] { project.ForgetOutdated(); });
  if (const QStringList& names = project.Missing.InterruptedImports; !names.isEmpty())
    tellOfRecovered(
        project,
        Res::FormatWithEnumeration(names, "ProjectLoading.InterruptedImports", "ProjectLoading.InterruptedImport"),
        [&project] { project.Missing.InterruptedImports.clear(); });
  const QString universe = IvraUri::GetUnescapedPart(project.MissingUniverse(), 2);
  const auto [names, haveInk] = MissingItemsOf(project, /*alsoKnown=*/!universe.isEmpty());
  if (names.isEmpty()) return;
  QString items = Res::FormatWithEnumeration(names, "ProjectLoading.MissingItems", "ProjectLoading.MissingItem");
  if (haveInk) items += ' ' + Res::Get("ProjectLoading.MissingInk");
  const auto package = project.LastSavedFileInfo();
  const char* advice = project.AwaitsUniverse()           ? "ProjectLoading.MissingUniverseOfRecovered"
                       : package && package->IsExternal() ? "ProjectLoading.MissingUniverseOfFile"
                                                          : "ProjectLoading.MissingUniverse";
  const QString message =
      items + ' ' + (universe.isEmpty() ? Res::Get("ProjectLoading.MissingAdvice") : Res::Format(advice, universe));
  project.IsCrashed() ? tellOfRecovered(project, message) : tell(message);
}

/// Until the project is closed.
void ProjectLife::tell(const QString& message) { _notices += ShowNotice(message); }

/// Until somebody has closed the notice, who may come hours later. The next start tells what the session remembers.
void ProjectLife::tellOfRecovered(Project& project, const QString& message, std::function<void()> forget) {
  _notices += ShowNotice(message, [this, &project, forget] {
    forget();
    project.Imported().UnsavedFilesChanged.Raise();
    _projects->MarkProjectAsSafeLater(_current, {});
  });
}

void ProjectLife::OnProjectWorkspaceReady(ItemProgressInfo progress) {
  if (!_current) return;
  if (!_settings->Get(Settings::Workspace::DisableBackgroundItemsPreparation))
    _current->StartBackgroundItemsPreparation(progress);
  _projects->MarkProjectAsSafeLater(_current, progress.CancellationToken);
}

// The current project.

std::shared_ptr<Project> ProjectLife::RequireProject() const {
  if (!_current) throw OperationCanceledException();
  return _current;
}

void ProjectLife::setCurrentProject(std::shared_ptr<Project> project) {
  if (const auto& known = project ? project : _current) {
    const auto& file = known->LastSavedFileInfo();
    _last = {known->UniverseInfo()->UId(), file ? file->UId() : QString()};
  }
  _current = std::move(project);
  tellSettingsOf(_current.get());
}

void ProjectLife::UpdateLoggingContext() const {
  UIActionProperties place;
  if (_current) place = {{"Project", _current->Name(), ""}, {"Universe", _current->UniverseInfo()->Name(), ""}};
  Resolve<Framework::IvraAnalyticsData>()->SetUIContext(std::move(place));
}

}  // namespace Ivra::Core::UI
