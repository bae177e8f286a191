#include "Ivra.UI/Pages/Project/Internal/ProjectExit.h"

#include "Ivra.Core.UI/Model/HoldsWork.h"
#include "Ivra.Core.UI/Model/Import/ItemImportSourceBase.h"
#include "Ivra.Core.UI/Model/PendingInput.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/UserAction.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/FolderGoneException.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"
#include "Ivra.Sdk/Activities/IActivitySession.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.UI/Controls/Board/Interaction/InteractionManager.h"
#include "Ivra.UI/Pages/Project/Dialogs/QuitDialogViewModel.h"
#include "Ivra.UI/Pages/Project/SaveDialog/SaveDialog.h"
#include "Ivra.UI/Pages/ProjectLoading/EnterProject.h"
#include "Ivra.UI/Pages/ProjectLoading/KioskUniverse.h"
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Services/Dialogs/DialogService.h"
#include "Ivra.UI/Services/Shell/UIService.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"ProjectPageViewModel"};

RequestCloseResult onCancel() {
  logger.UIAction("Project.Quit.Canceled");
  return RequestCloseResult::Canceled;
}

/// Keeps what there is of the strokes that people are just writing: the board is about to close under their pens.
void endStrokes(const IProject& project) {
  for (const auto& shown : project.AllWorkspaceInstances())
    if (const auto interaction = std::dynamic_pointer_cast<InteractionManager>(shown->Interaction()))
      interaction->EndStrokes();
}

/// Runs `work` under the loading indicator, whose "Cancel" stops the token. False where it has failed or was cancelled.
Task<bool> runAsync(QString text, std::function<Task<>(UIProgress, std::stop_token)> work) {
  const std::stop_source stop;
  co_return co_await Resolve<ITaskService>()->CheckWithLoadingAsync(
      [&](UIProgress progress) { return work(progress, stop.get_token()); }, text,
      {.OnCancel = [stop] { stop.request_stop(); }});
}

/// What lies on the board is part of a save, also where its files are still on their way. Once none makes any headway,
/// they come with the next save: a card reader may have fallen silent. What an audience sends is not there, and may go
/// on for hours.
Task<> finishBoardAsync(std::shared_ptr<IProject> project, UIProgress progress, std::stop_token token) {
  const auto isComing = std::make_shared<bool>();
  std::vector<Task<>> arriving;
  for (const auto& shown : project->AllWorkspaceInstances()) {
    const auto item = shown->Item();
    if (!Core::UI::ItemImportSourceBase::LacksFile(*item)) continue;
    const auto report = [=, text = Res::Format("Project.Importing", item->Name())](const QString&,
                                                                                   std::optional<double> fraction) {
      *isComing = true;
      progress->Report(text, fraction);
    };
    report({}, {});
    arriving.push_back(item->EnsureLoadedAsync({report, token}));
  }
  if (arriving.empty()) co_return;

  const auto package = project->LastSavedFileInfo();
  const bool isInCloud = package && !package->StorageFile()->DiskPath();  // Tells no headway, but ends by itself.
  const Task<> all = WhenAll(arriving);
  do {
    *isComing = false;
    co_await FailureOf(WithTimeout(all, isInCloud ? 30min : 20s, {}));  // The items tell of their failures.
    ThrowIfStopped(token);
  } while (*isComing && !all.IsDone());
}

/// What could not be copied, as its card was pulled out or emptied too early. No save has it, and the next opening of
/// the board would show no trace of it.
QStringList lostImports(const IProject& project) {
  QStringList names;
  for (const auto& shown : project.AllWorkspaceInstances()) {
    const auto item = shown->Item();
    if (item->State() == Core::ItemState::Error && Core::UI::ItemImportSourceBase::LacksFile(*item))
      names.append(item->Name());
  }
  return names;
}

/// What the audience sends while the board is saved for the last time would go with it. What it has sent comes until
/// this has ended; a silent line must not keep the board open.
Task<> stopAudienceAsync() {
  const auto activities = TryResolve<Sdk::IActivitiesService>();
  const auto session = activities ? activities->Session() : nullptr;
  if (session) co_await FailureOf(WithTimeout(session->StopActivityAsync(session->CurrentActivity()), 2s, {}));
}

/// The question, headed by why the project is to be closed, unless that is empty.
QString below(const QString& reason, const QString& question) {
  return reason.isEmpty() ? question : reason + "\n\n" + question;
}

/// Also between two votes: the next session has another link, and everybody would have to join again.
bool isAudienceThere() {
  const auto activities = TryResolve<Sdk::IActivitiesService>();
  const auto session = activities ? activities->Session() : nullptr;
  if (!session) return false;
  return session->CurrentActivity() ||  // Also while the line is cut.
         std::ranges::any_of(session->Users(), [](const auto& user) { return !user->ConnectionId().isEmpty(); });
}

void goBackToStart() { Resolve<IUIService>()->GoBackTo<StartPageViewModel>(); }

}  // namespace

Task<std::optional<Subscription>> ProjectExit::enterAsync(bool mayOthersGoOn) {
  const auto self = shared_from_this();
  // Several may have waited. Behind a question that stays open for minutes, a request would come as a surprise.
  while (_isUnderWay && !_end.IsDone() && !Resolve<DialogService>()->IsAsking()) {
    if (!mayOthersGoOn) _othersGoOn.Reset();  // Whoever waits sees why.
    co_await _end.GetTask();
  }
  if (_isUnderWay || IsComplete()) co_return std::nullopt;
  _isUnderWay = true;
  _end = {};
  Core::UI::StorePendingInput(*_project);  // It counts when we ask whether there is something to save.
  co_return Subscription([self] {
    self->_othersGoOn.Reset();
    self->_isUnderWay = false;
    self->_end.SetResult();
  });
}

Task<> ProjectExit::WhenSettledAsync() const {
  const bool doOthersGoOn = _othersGoOn && !Resolve<DialogService>()->IsAsking();
  return _isUnderWay && !doOthersGoOn ? _end.GetTask() : CompletedTask();
}

// Closing

Task<RequestCloseResult> ProjectExit::RequestCloseAsync(std::shared_ptr<IAppActivation> activation, bool goBack) {
  const auto self = shared_from_this();
  const auto way = co_await enterAsync();
  if (!way) {
    if (activation) _next = activation;
    co_return RequestCloseResult::Canceled;
  }
  _next = nullptr;
  _end.SetResult();  // What is opened meanwhile comes here.

  const QString reason = activation ? Res::Format("ProjectPage.QuitDialog.OpeningFormat", activation->UIString()) : "";
  const RequestCloseResult result = co_await askAndCloseAsync(reason);
  const auto meanwhile = std::exchange(_next, {});
  const auto next = activation ? activation : meanwhile;  // The user was told that the first will open.
  if (!HasClosed(result)) co_return result;

  if (goBack || next) goBackToStart();
  if (!next) co_return result;
  next->Handled = false;
  Resolve<UIService>()->ActivateShell(next, Framework::Page::Of<StartPageViewModel>());
  co_return goBack ? result : RequestCloseResult::Canceled;
}

bool ProjectExit::hasChanges() const { return _project->ModifiedSinceLastSave() || _project->IsImporting(); }

Task<RequestCloseResult> ProjectExit::askAndCloseAsync(QString reason) {
  const QString closing = Res::Get("ProjectPage.SaveRequest.Closing");
  if (_project->AwaitsUniverse()) {
    const std::optional<UnsavedWork> choice = co_await chooseWhetherToWaitAsync(reason);
    co_return choice ? co_await closeWithoutSavingAsync(closing, *choice) : onCancel();
  }
  if (Resolve<ISettings>()->Get(Settings::Workspace::DisableSaving))
    co_return co_await closeWithoutSavingAsync(closing);

  if (!_project->ModifiedSinceLastSave()) endStrokes(*_project);  // Or nobody would be asked about the first one.
  const bool isReplaced = co_await isReplacedAsync();
  const auto isSaved = [&] { return !hasChanges() && !isReplaced; };  // The audience may go on during a question.
  if (isReplaced) reason = below(reason, Res::Get("ProjectPage.QuitDialog.Replaced"));
  const bool historyHoldsWork = HistoryHoldsWork(*_project), endsSession = isAudienceThere();
  if (endsSession) reason = below(reason, Res::Get("ProjectPage.LeaveDialog.Audience"));
  if (isSaved() && !co_await mayLeaveAsync(reason, historyHoldsWork, endsSession)) co_return onCancel();
  if (isSaved()) co_return co_await closeWithoutSavingAsync(closing);

  const QuitDialogResult choice = co_await MakeShared<QuitDialogViewModel>(reason, historyHoldsWork)->ShowAsync();
  if (choice == QuitDialogResult::Cancel) co_return onCancel();
  if (choice == QuitDialogResult::ExitWithoutSaving) co_return co_await closeWithoutSavingAsync(closing);

  const std::optional<Destination> destination = co_await chooseDestinationAsync();
  co_return destination ? co_await saveAndCloseAsync(*destination) : onCancel();
}

/// Recovered work waits for its universe, but not for ever.
Task<std::optional<UnsavedWork>> ProjectExit::chooseWhetherToWaitAsync(QString reason) const {
  const QString universe = Core::IvraUri::GetUnescapedPart(_project->MissingUniverse(), 2);
  const DialogResult choice = co_await Resolve<IDialogService>()->AskAsync(
      {.Title = Res::Get("ProjectPage.LostUniverse.Title"),
       .Text = below(reason, Res::Format("ProjectPage.LostUniverse.Text", universe)),
       .Primary = Res::Get("ProjectPage.LostUniverse.Keep"),
       .Secondary = Res::Get("ProjectPage.LostUniverse.Delete")});
  if (choice == DialogResult::None) co_return std::nullopt;
  co_return choice == DialogResult::Primary ? UnsavedWork::Keep : UnsavedWork::Discard;
}

/// Asks where something would go that no save keeps.
Task<bool> ProjectExit::mayLeaveAsync(QString reason, bool historyHoldsWork, bool endsSession) const {
  const QStringList lost = lostImports(*_project);
  if (lost.isEmpty() && !historyHoldsWork && !endsSession) co_return true;
  if (!lost.isEmpty())
    reason = below(
        reason, Res::FormatWithEnumeration(lost, "ProjectPage.Dialogs.LostImports", "ProjectPage.Dialogs.LostImport"));
  if (historyHoldsWork) reason = below(reason, Res::Get("ProjectPage.Dialogs.WarningRecycleBin"));
  co_return co_await Resolve<IDialogService>()->AskAsync({.Title = Res::Get("ProjectPage.LeaveDialog.Title"),
                                                          .Text = reason,
                                                          .Primary = Res::Get("ProjectPage.LeaveDialog.Confirm"),
                                                          .IsDestructive = true}) == DialogResult::Primary;
}

Task<std::optional<ProjectExit::Destination>> ProjectExit::chooseDestinationAsync(QString name, Subscription waiting) {
  if (!_project->NeedSaveAs()) {
    // With a progress, the text is the title of this work, beside which others may go on. The save tells what fails.
    const auto look = [this](UIProgress) { return ResultOr(_app->LookAtPackageAsync(), {}); };
    const auto found =
        co_await Resolve<ITaskService>()->CheckWithLoadingAsync(look, Res::Get("ProjectPage.SaveRequest.Saving"));
    const PackageNews news = found.value_or(PackageNews());
    waiting.Reset();
    const DialogResult choice = news.Latest ? co_await askAboutAsync(news) : DialogResult::Primary;
    if (choice == DialogResult::Primary) co_return Destination{{}, news.Latest};
    if (choice != DialogResult::Secondary) co_return std::nullopt;
  }
  auto options = co_await SaveDialog::ShowDialogAsync(HistoryHoldsWork(*_project), name);
  if (!options) co_return std::nullopt;
  co_return Destination{std::move(options)};
}

Task<DialogResult> ProjectExit::askAboutAsync(PackageNews news) {
  const auto dialogs = Resolve<IDialogService>();
  const QString saveAs = Res::Get("ProjectPage.SideBar.SettingsPanel.SaveAs");
  const auto known = _project->LastSavedFileInfo();
  if (!known)
    co_return co_await dialogs->AskAsync({.Title = Res::Format("ProjectPage.NameTaken.Title", _project->Name()),
                                          .Text = Res::Get("ProjectPage.NameTaken.Text"),
                                          .Secondary = saveAs});
  if (news.Fate == PackageFate::Renamed) co_return DialogResult::Primary;
  if (news.Fate == PackageFate::Copied)
    co_return co_await dialogs->AskAsync({.Title = Res::Format("ProjectPage.Renamed.Title", news.Latest->RelativeId()),
                                          .Text = Res::Get("ProjectPage.Renamed.Text"),
                                          .Primary = Res::Get("Save"),
                                          .Secondary = saveAs});
  if (news.Fate == PackageFate::MadeFromOurs && !hasChanges()) co_return co_await offerLatestAsync(news);
  // Another folder may be a copy that they have worked on, while the project itself is gone.
  const bool isElsewhere = news.Latest->RelativeId() != known->RelativeId();
  const QString name = isElsewhere ? news.Latest->RelativeId() : _project->Name();
  const bool isDeleted = !news.Latest->DateModified().isValid();
  co_return co_await dialogs->AskAsync(
      {.Title = Res::Format("ProjectPage.Replace.Title", name),
       .Text = Res::Get(isDeleted ? "ProjectPage.QuitDialog.Replaced" : "ProjectPage.Replace.Text"),
       .Primary = Res::Get("ProjectPage.Replace.Confirm"),
       .Secondary = saveAs,
       .IsDestructive = true});
}

Task<bool> ProjectExit::isReplacedAsync() const {
  const auto package = _project->LastSavedFileInfo();
  const auto universe = _project->UniverseInfo()->StorageFolder();
  // A copy that somebody has made beside a project is deleted with it. Of one further up, nobody could tell whether its
  // drive was pulled.
  const bool isCopyBeside = package && package->IsExternal() && universe &&
                            package->StorageFile()->Path().Parent().Parent().IsInside(universe->Path());
  // Recovered work that has lost its package is new. What was named before its first save never had one.
  const bool mayHaveLostIts = _project->IsCrashed() && _project->IsNew();
  if (package ? _project->NeedSaveAs() && !isCopyBeside : !mayHaveLostIts) co_return false;
  const auto look = [this]() -> Task<PackageNews> {
    const Milliseconds patience = co_await SaveDialog::PatienceWithAsync(_project->UniverseInfo());
    co_return co_await ResultOr(WithTimeout(_app->LookAtPackageAsync(), patience, {}), {});
  };
  const auto news =
      co_await Resolve<ITaskService>()->CheckWithLoadingAsync(look, Res::Get("ProjectPage.SaveRequest.Closing"));
  co_return news && (news->Fate == PackageFate::MadeWithoutOurs || news->Fate == PackageFate::Deleted);
}

Task<DialogResult> ProjectExit::offerLatestAsync(PackageNews news) {
  const DialogResult choice =
      co_await Resolve<IDialogService>()->AskAsync({.Title = Res::Format("ProjectPage.Latest.Title", _project->Name()),
                                                    .Text = Res::Get("ProjectPage.Latest.Text"),
                                                    .Primary = Res::Get("ProjectPage.Latest.Confirm")});
  if (choice != DialogResult::Primary) co_return DialogResult::None;
  if (!co_await mayLeaveAsync({}, HistoryHoldsWork(*_project))) co_return DialogResult::None;
  // The audience may have gone on meanwhile.
  if (hasChanges()) co_return co_await askAboutAsync(news);
  _othersGoOn.Reset();  // This closes the board.
  const ProjectInfo project = co_await news.Latest->GetProjectAsync();
  co_await closeWithoutSavingAsync(Res::Get("ProjectPage.SaveRequest.Closing"));
  EnterProject([project](AppService& app) { app.OpenProject(project); });
  co_return DialogResult::None;
}

Task<RequestCloseResult> ProjectExit::saveAndCloseAsync(Destination destination) {
  const QString saving = Res::Get("ProjectPage.SaveRequest.Saving");
  // Between the steps, the board would light up.
  const Subscription cover = Resolve<IDialogService>()->OnProgressLoading(std::make_shared<UIProgressInfo>(), saving);
  // Whoever can't wait for what is still on its way has saved all else.
  if (_project->IsImporting() && !co_await storeAsync(std::exchange(destination, {}), saving))
    co_return RequestCloseResult::SaveFailed;
  co_await stopAudienceAsync();
  if (!co_await finishImportsAsync()) co_return onCancel();
  if (!co_await mayLeaveAsync({}, /*historyHoldsWork=*/false)) co_return onCancel();  // That was said before.
  logQuitting("Project.Quit.Save");
  endStrokes(*_project);
  bool isSaved = false;
  co_await storeAsync(destination, saving, [&] {
    isSaved = true;
    return _app->CloseProjectAsync();
  });
  co_return isSaved ? RequestCloseResult::Saved : RequestCloseResult::SaveFailed;
}

Task<bool> ProjectExit::finishImportsAsync() {
  if (!_project->IsImporting()) co_return true;
  co_await stopAudienceAsync();  // Its phones may send for hours.
  const auto finish = [&](UIProgress progress, std::stop_token canceled) {
    const auto report = [progress](const QString& message, std::optional<double> fraction) {
      progress->Report(message, fraction);
    };
    return _project->FinishImportsAsync({report, canceled});
  };
  co_return co_await runAsync(Res::Get("ProjectPage.SaveRequest.Importing"), finish);
}

Task<bool> ProjectExit::storeAsync(Destination destination, QString loadingText, std::function<Task<>()> more) {
  for (;;) {
    std::exception_ptr failure;
    const bool isDone = co_await runAsync(loadingText, [&](UIProgress progress, std::stop_token canceled) -> Task<> {
      Subscription waiting = UserAction::Begin(canceled);
      failure = co_await FailureOf(saveAsync(destination, progress));
      waiting.Reset();
      if (Framework::Is<PackageChangedException>(failure)) co_return;  // The question comes in place of an error.
      if (failure) std::rethrow_exception(failure);
      co_await more();
    });
    if (isDone && !failure) {
      if (_app->CurrentProject() == _project) Saved.Raise();
      co_return true;
    }
    if (Framework::Is<PackageChangedException>(failure)) {
      // A look that gave up where the save has not would lead back here for ever.
      const std::optional<Destination> next = co_await chooseDestinationAsync({}, UserAction::Begin());
      if (!next) co_return false;
      destination = *next;
    } else if (Framework::Is<FolderGoneException>(failure)) {
      destination = {co_await SaveDialog::ShowDialogAsync(false), {}};
      if (!destination.NewProject) co_return false;
    } else {
      co_return false;
    }
  }
}

Task<> ProjectExit::saveAsync(Destination destination, UIProgress progress) {
  co_await _app->SaveCurrentProjectAsync(SaveDialog::StoreOfSettings(), destination.NewProject, progress,
                                         destination.Replaced);
  // People may have gone on while the package was written.
  if (_project->ModifiedSinceLastSave() && !_project->NeedSaveAs())
    co_await _app->SaveCurrentProjectAsync(SaveDialog::StoreOfSettings(), {}, progress);
}

Task<RequestCloseResult> ProjectExit::closeWithoutSavingAsync(QString loadingText, UnsavedWork work) {
  logQuitting("Project.Quit.NoSave");
  if (work == UnsavedWork::Keep) endStrokes(*_project);
  const auto close = [&]() -> Task<> {
    co_await stopAudienceAsync();  // Or its phones would go on voting.
    co_await _app->CloseProjectAsync(work);
  };
  co_await Resolve<ITaskService>()->CheckWithLoadingAsync(close, loadingText);
  co_return RequestCloseResult::ExitWithoutSaving;
}

void ProjectExit::logQuitting(const QString& action) const {
  constexpr qint64 day = 24 * 60 * 60;
  const qint64 seconds = std::max<qint64>(0, _project->EnterTime().secsTo(Clock::Current().Now()));
  const QString duration = QString::asprintf("%02lld:", seconds / day) +
                           QTime(0, 0).addSecs(static_cast<int>(seconds % day)).toString("HH:mm:ss");
  logger.UIAction(action, {.Properties = {{"Duration", duration}}});
}

// Saving

Task<> ProjectExit::SaveAsync() {
  const auto way = co_await enterAsync(/*mayOthersGoOn=*/true);
  if (!way) co_return;
  const QString saving = Res::Get("ProjectPage.SaveRequest.Saving");
  _othersGoOn = Resolve<DialogService>()->LetPeopleGoOnBeside(saving);
  // Between the steps, the card would go and come.
  const Subscription card = Resolve<IDialogService>()->OnProgressLoading(std::make_shared<UIProgressInfo>(), saving);
  const std::optional<Destination> destination = co_await chooseDestinationAsync();
  if (!destination) co_return;
  if (co_await hasLostItsFolderAsync(destination->Replaced)) co_return co_await reopenAsync(*destination, saving);
  const bool wasComing = _project->IsImporting();  // It may arrive while the package is written.
  if (!co_await storeAsync(*destination, saving)) co_return;
  if (!wasComing && !_project->IsImporting()) co_return;
  // Whoever can't wait for what is still on its way has saved all else.
  const bool hasWaited = co_await runAsync(saving, std::bind_front(finishBoardAsync, _project));
  if (hasWaited && _project->ModifiedSinceLastSave()) co_await storeAsync({}, saving);
}

Task<> ProjectExit::SaveAsAsync() {
  const auto way = co_await enterAsync();
  if (!way) co_return;
  const std::optional<ProjectSaveOptions> options = co_await SaveDialog::ShowDialogAsync(false);
  if (!options) co_return logger.UIAction("SaveAsDialog.Cancel");
  logger.UIAction("SaveAsDialog.Save",
                  {.Properties = {{"Name", options->Name}, {"Destination", options->Destination->UId()}}});
  co_await reopenAsync({options}, Res::Get("ProjectPage.SideBar.SettingsPanel.SavingAs"));
}

Task<> ProjectExit::RenameAsync(QString name) {
  const auto way = co_await enterAsync();
  if (!way) co_return;
  const std::optional<Destination> destination = co_await chooseDestinationAsync(name);
  if (!destination) co_return;
  const auto rename = [&]() -> Task<> {
    if (!destination->NewProject) co_await _app->RenameProjectAsync(_project, name);
  };
  co_await reopenAsync(*destination, Res::Get("ProjectPage.Sidebar.ProjectDetails.RenameInProgress"), rename);
}

Task<> ProjectExit::reopenAsync(Destination destination, QString loadingText, std::function<Task<>()> more) {
  _othersGoOn.Reset();  // This closes the board.
  if (!co_await finishImportsAsync()) co_return;
  const auto reopen = [&]() -> Task<> {
    co_await more();
    if (co_await showsWhatIsAwayAsync()) co_return;
    co_await _app->RefreshUniverseAsync();  // The history is in the session alone.
  };
  endStrokes(*_project);
  const bool isDone = co_await storeAsync(destination, loadingText, reopen);
  if (isDone && _app->CurrentProject() != _project)
    Resolve<IUIService>()->NavigateTo<ProjectLoadingPageViewModel>();
  else if (!_app->CurrentProject())
    goBackToStart();
}

/// With a drive pulled out, the board still shows what a new opening could not bring back.
Task<bool> ProjectExit::showsWhatIsAwayAsync() const {
  const auto universe = _project->UniverseInfo()->StorageFolder();
  const auto path = universe ? universe->DiskPath() : std::nullopt;
  co_return !_project->Missing.Files.empty() || (path && co_await LookForAsync(*path) != Presence::There);
}

Task<bool> ProjectExit::hasLostItsFolderAsync(std::shared_ptr<IProjectFileInfo> replaced) const {
  const auto package = _project->LastSavedFileInfo();
  const auto path = package && !package->IsExternal() ? package->StorageFile()->DiskPath() : std::nullopt;
  if (!path) co_return false;
  if (replaced) co_return replaced->RelativeId() != package->RelativeId();
  co_return co_await LookForAsync(path->Parent()) != Presence::There || co_await package->HasChangedAsync();
}

// The other ways

Task<> ProjectExit::ResetAsync(bool goBack) {
  const auto way = co_await enterAsync();
  if (!way || holdsPresentersWork()) co_return;
  const auto next = goBack ? nullptr : co_await chooseKioskUniverseAsync();
  co_await closeWithoutSavingAsync(Res::Get(next ? "ProjectPage.Reset" : "ProjectPage.SaveRequest.Closing"));
  if (!next) co_return goBackToStart();

  EnterProject([next](AppService& app) { app.OpenDefaultProject(next); });
}

bool ProjectExit::holdsPresentersWork() const {
  const auto settings = Resolve<ISettings>();
  const bool isForVisitors = settings->Get(Settings::Kiosk) || settings->IsSharedMode();
  if (isForVisitors || settings->Get(Settings::Workspace::DisableSaving)) return false;
  return hasChanges() || _project->IsCrashed() || HistoryHoldsWork(*_project);
}

Task<std::shared_ptr<IUniverseInfo>> ProjectExit::chooseKioskUniverseAsync() const {
  std::vector<std::shared_ptr<IUniverseInfo>> universes;
  const auto find = [&]() -> Task<> {
    universes = co_await FindKioskUniversesAsync();
    co_await ApplyKioskSettingsAsync();
  };
  co_await Resolve<ITaskService>()->CheckWithLoadingAsync(find, Res::Get("ProjectPage.Reset"), {.Silent = true});
  if (universes.size() == 1) co_return universes.front();
  const auto own = std::ranges::find(universes, _project->UniverseInfo()->UId(), &IUniverseInfo::UId);
  co_return own == universes.end() ? nullptr : *own;
}

Task<> ProjectExit::RefreshUniverseAsync(QString loadingText, Framework::Page next) {
  const auto way = co_await enterAsync();
  if (!way || !co_await finishImportsAsync()) co_return;
  endStrokes(*_project);
  const Task<bool> refresh = Resolve<ITaskService>()->CheckWithLoadingAsync(
      [this] { return _app->RefreshUniverseAsync(); }, loadingText, {.Rethrow = true});
  const std::exception_ptr failure = co_await FailureOf(refresh);
  if (!failure) co_return Resolve<IUIService>()->NavigateTo(next);

  if (!_app->CurrentProject()) goBackToStart();  // Its work waits in its session.
  std::rethrow_exception(failure);
}

Task<> ProjectExit::AbandonAsync() {
  const auto way = co_await enterAsync();
  if (!way) co_return;
  co_await closeWithoutSavingAsync(Res::Get("ProjectPage.SaveRequest.Closing"),
                                   _project->IsCrashed() ? UnsavedWork::Keep : UnsavedWork::Discard);
  goBackToStart();
}

}  // namespace Ivra::UI
