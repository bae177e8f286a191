#include "Ivra.UI/Pages/Start/Projects/ProjectInfoViewModel.h"

#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/UI/ViewModels/MenuEntry.h"
#include "Ivra.Sdk/Export/DefaultShareTargets.h"
#include "Ivra.UI/Pages/Common/RenameProjectDialog.h"
#include "Ivra.UI/Pages/ProjectLoading/EnterProject.h"
#include "Ivra.UI/Pages/Start/Projects/ProjectListViewModel.h"

namespace Ivra::UI {

ProjectInfoViewModel::ProjectInfoViewModel(std::weak_ptr<ProjectListViewModel> list,
                                           std::shared_ptr<IProjectFileInfo> file, const Theme& sourceTheme)
    : ProjectDetailsViewModel(std::move(file)),
      _list(std::move(list)),
      _sourceTheme(sourceTheme),
      _facts{.Name = Name(), .Universe = Universe(), .Created = CreationTime(), .Modified = LastWriteTime()} {}

QString ProjectInfoViewModel::LastWriteText() const {
  const auto list = _list.lock();
  const bool isRecent = _facts.Modified.date() > Clock::Current().Now().date().addDays(-7);
  QString time = Format(isRecent && list && list->HeadingsTellLastWrite() ? "{0:t}" : "{0:g}", LastWriteTime());
  if (list && list->TellsUniverseOf(_facts)) time += " · " + Universe();
  return IsOnlyHere() ? Res::Get("Common.ProjectDetailsViewModel.OnlyHere") + '\n' + time : time;
}

PictureSource ProjectInfoViewModel::Thumbnail() const {
  return Core::GetImageSource(Info() ? Info()->Thumbnail : nullptr);
}
Theme ProjectInfoViewModel::TileTheme() const { return Info() ? Theme(Info()->ThemeColor) : _sourceTheme; }
bool ProjectInfoViewModel::LoadingThumbnail() const { return !_facts.IsDescribed; }
bool ProjectInfoViewModel::IsUnreadable() const { return _facts.IsDescribed && !Info(); }

// Its description.

void ProjectInfoViewModel::OnShown() {
  if (const auto list = _list.lock(); list && !_description.IsStarted()) list->DescribeNext(SharedFrom(this));
}

Task<> ProjectInfoViewModel::loadProjectAsync() {
  const auto self = SharedFrom(this);
  try {
    adopt(co_await File()->GetProjectAsync());
  } catch (const std::exception&) {
    ClassLogger().Warn("Could not read project file " + File()->UId(), std::current_exception());
    _facts.IsDescribed = true;
    _facts.CreationAuthor = _facts.LastModificationAuthor = CreatedBy();
    Refresh();
  }
}

void ProjectInfoViewModel::adopt(const ProjectInfo& project) {
  _facts.IsDescribed = true;
  SetStored(project.ProjectFile, project);
  _facts.Name = Name();
  _facts.Modified = LastWriteTime();
  _facts.CreationAuthor = CreatedBy();
  _facts.LastModificationAuthor = LastModifiedBy();
  _facts.CreatedBy = project.CreatedBy;
  _facts.LastModifiedBy = project.LastModifiedBy;
}

Task<std::optional<ProjectInfo>> ProjectInfoViewModel::readOrExplainAsync() {
  const Task<ProjectInfo> reading = File()->GetProjectAsync();
  if (const std::exception_ptr failure = co_await FailureOf(reading)) {
    co_await Resolve<IDialogService>()->AskAsync({.Title = Name(),
                                                  .Text = Res::Get("Start.ProjectInfoViewModel.Unreadable"),
                                                  .Hint = MessageOf(failure),
                                                  .IsFailure = true});
    co_return std::nullopt;
  }
  adopt(reading.Result());
  co_return Info();
}

// What the user does with it.

QVariantList ProjectInfoViewModel::MenuEntries() {
  QVariantList entries{MenuEntry(Res::Get("Start.ProjectInfoViewModel.ShowInfo"), "info", ShowInfoCommand())};
  if (canRename()) entries << MenuEntry(Res::Get("Start.ProjectInfoViewModel.Rename"), "edit", RenameProjectCommand());
  if (canShare()) entries << MenuEntry(Res::Get("Start.ProjectInfoViewModel.Share"), "share", ShareCommand());
  return entries << MenuEntry(Res::Get("Delete"), "delete", DeleteCommand());
}

bool ProjectInfoViewModel::canRename() const {
  return File()->Store() == ProjectStore::Universe || File()->Store() == ProjectStore::Local;
}

/// Any other would arrive without its universe's content.
bool ProjectInfoViewModel::canShare() const {
  return File()->Universe()->IsEmpty() &&
         Resolve<AppService>()->GetExportTarget(DefaultShareTargets::WindowsShareUITarget);
}

bool ProjectInfoViewModel::canDelete() const {
  if (File()->Store() != ProjectStore::Local && File()->Universe()->Source()->ReadOnly()) return false;
  return !Resolve<ISettings>()->Get(Settings::Start::Projects::Open::DisableDelete);
}

RelayCommand* ProjectInfoViewModel::EnterSessionCommand() {
  return GetCheckCommand({}, [this] { return enterAsync(); });
}

RelayCommand* ProjectInfoViewModel::ShowInfoCommand() {
  return GetCheckCommand("StartPage.Project.ShowInfo", [this]() -> Task<> {
    co_await EnsureDescribedAsync();
    co_await Resolve<IDialogService>()->ShowMessageAsync(DescriptionWithoutName(), Name());
  });
}

RelayCommand* ProjectInfoViewModel::RenameProjectCommand() {
  return GetCheckCommand("StartPage.Project.Rename", [this] { return renameAsync(); });
}

RelayCommand* ProjectInfoViewModel::ShareCommand() {
  return GetCheckCommand({}, [this] { return shareAsync(); });
}

RelayCommand* ProjectInfoViewModel::DeleteCommand() {
  return GetCheckCommand("StartPage.Project.ConfirmDelete", [this] { return deleteAsync(); },
                         {.CanExecute = [this] { return canDelete(); }});
}

Task<> ProjectInfoViewModel::enterAsync() {
  const auto list = _list.lock();
  const std::optional<ProjectInfo> project = co_await readOrExplainAsync();
  logUIAction("Start.OpenProject");
  if (!project || !list) co_return;
  if (project->IsFutureVersion) {
    co_await Resolve<IDialogService>()->AskAsync(
        {.Title = Res::Get("Start.UpgradeDialog.Title"),
         .Text = Res::Format("Start.UpgradeDialog.Text", project->AppVersion.AsString()),
         .Hint = Res::Get("Start.UpgradeDialog.Advice")});
  } else {
    EnterProject(list->Visit(), [&](AppService& app) { app.OpenProject(*project); });
  }
}

Task<> ProjectInfoViewModel::renameAsync() {
  const std::optional<ProjectInfo> project = co_await readOrExplainAsync();
  if (!project) co_return;
  const std::optional<QString> name = co_await AskNewProjectNameAsync(Name());
  logUIAction(name ? "StartPage.Project.DoRename" : "StartPage.Project.CancelRename");
  if (!name) co_return;
  const auto renamed = co_await Resolve<ITaskService>()->CheckWithLoadingAsync(
      [&] { return Resolve<AppService>()->RenameProjectAsync(*project, *name); },
      Res::Get("Start.ProjectInfoViewModel.RenameInProgress"));
  const auto list = _list.lock();
  if (!renamed) {
    if (list) list->Outdated.Raise();
    co_return;
  }
  adopt(*renamed);
  if (list) list->OnProjectRenamed();
}

Task<> ProjectInfoViewModel::shareAsync() {
  logUIAction("Start.Project.Share");
  if (const std::optional<ProjectInfo> project = co_await readOrExplainAsync())
    co_await Resolve<AppService>()->ExportProjectFileAsync(*project, DefaultShareTargets::WindowsShareUITarget);
}

Task<> ProjectInfoViewModel::deleteAsync() {
  const Question question{.Title = Name(),
                          .Text = Res::Get("StartPage.DeleteProject"),
                          .Primary = Res::Get("StartPage.DeleteProjectConfirm"),
                          .IsDestructive = true};
  if (co_await Resolve<IDialogService>()->AskAsync(question) != DialogResult::Primary) co_return;
  logUIAction("StartPage.Project.Delete");
  const auto list = _list.lock();
  const Subscription waiting = Framework::UserAction::Begin();  // Else a cloud that is merely slow counts as away.
  if (Info() && co_await File()->HasChangedAsync()) {           // Or another project has its place by now.
    if (list) list->Outdated.Raise();
    throw PackageChangedException();
  }
  co_await File()->DeleteAsync();
  if (list) list->OnProjectRemoved(SharedFrom(this));
}

void ProjectInfoViewModel::logUIAction(const QString& action) const {
  const auto universe = File()->Universe();
  const QString anonymous = File()->StorageFile()->FolderRelativeId();
  ClassLogger().UIAction(action, {.Properties = {{"UId", File()->UId(), anonymous},
                                                 {"Universe", universe->Name(), universe->AnonymizedName()},
                                                 {"Project", Name(), anonymous}}});
}

}  // namespace Ivra::UI
