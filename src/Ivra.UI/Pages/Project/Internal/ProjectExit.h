#pragma once
#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Services/Dialog.h"
#include "Ivra.Framework/Services/Page.h"
#include "Ivra.UI/Pages/Project/RequestCloseResult.h"
#include "Ivra.UI/Services/Shell/AppActivation.h"

namespace Ivra::UI {

/// All ways off the project page, and saving, which none of them may cross.
/// Only one is taken at a time. Others go on while somebody saves: whatever they ask for follows that. During a
/// question, and while the project is being closed, a request for any other does nothing.
class ProjectExit : public std::enable_shared_from_this<ProjectExit> {
 public:
  explicit ProjectExit(std::shared_ptr<Core::UI::Project> project) : _project(std::move(project)) {}

  /// Asks about unsaved work, and closes. `activation` may be null; else the start page gets it. Without one, it gets
  /// the last that has come meanwhile, and a window that was to close stays open for that.
  Task<RequestCloseResult> RequestCloseAsync(std::shared_ptr<IAppActivation> activation, bool goBack);
  /// Drops visitors' work unasked. A kiosk's own project begins again; any other leads to the start page. Without a
  /// kiosk, whoever has left unsaved work may be back soon: then it stays.
  Task<> ResetAsync(bool goBack);
  /// Reopens the project with its unsaved work, unprepared, and goes to that page. Fails where it has to stay.
  Task<> RefreshUniverseAsync(QString loadingText, Framework::Page next);
  /// For a page that cannot be shown. Recovered work is offered again.
  Task<> AbandonAsync();

  /// Asks for a name and a place where the project needs them. A failure is shown.
  Task<> SaveAsync();
  Event<> Saved;
  /// Both save, and open the project anew. After a failure, which is shown, it stays open with all its work.
  Task<> SaveAsAsync();
  Task<> RenameAsync(QString name);

  /// Ends once no way is taken that leads back to the project, but for a save beside which others go on. What is opened
  /// from the desktop has to wait for that: the project may be another by then.
  Task<> WhenSettledAsync() const;
  /// Nothing is left to do before the window closes.
  bool IsComplete() const { return !_isUnderWay && _app->CurrentProject() != _project; }

 private:
  /// Waits for a way that leads back to the project. Unless others may go on meanwhile, a save keeps them from the page
  /// from now on. Empty during a question, while the project is being closed, and once it has been left.
  Task<std::optional<Subscription>> enterAsync(bool mayOthersGoOn = false);

  /// Where a save goes: over the project's own package, or into a new project.
  struct Destination {
    std::optional<ProjectSaveOptions> NewProject;
    /// Its own package, where somebody else has renamed it, or changed it and the user wants to replace it all the
    /// same.
    std::shared_ptr<IProjectFileInfo> Replaced = {};
  };

  /// Since the last save. What is still coming was in none.
  bool hasChanges() const;
  Task<RequestCloseResult> askAndCloseAsync(QString reason);
  /// Nothing where the user cancels.
  Task<std::optional<UnsavedWork>> chooseWhetherToWaitAsync(QString reason) const;
  Task<bool> mayLeaveAsync(QString reason, bool historyHoldsWork, bool endsSession = false) const;
  /// Asks where it has to. Nothing where the user cancels. The new project's name is `name`, unless that is empty.
  /// `waiting` is the `UserAction` for which a slow cloud is waited for: it ends before any question.
  Task<std::optional<Destination>> chooseDestinationAsync(QString name = {}, Subscription waiting = {});
  /// Whether somebody else has saved over what this board has saved or opened, or deleted it: it is the last place that
  /// has that.
  Task<bool> isReplacedAsync() const;
  /// What the save would meet. "Primary" replaces that, "Secondary" asks for another name.
  Task<Framework::DialogResult> askAboutAsync(PackageNews news);
  /// For a board without a change of its own: opens what somebody else has made from it, if its user wants that. If
  /// there is a change by then, asks about that instead.
  Task<Framework::DialogResult> offerLatestAsync(PackageNews news);
  Task<RequestCloseResult> saveAndCloseAsync(Destination destination);
  /// Closing would cancel them, and the saved project name files that never came. False where the user cancels.
  Task<bool> finishImportsAsync();
  /// Saves, then runs `more`, both under the loading indicator. Where somebody has changed the project meanwhile, or
  /// deleted its place, it asks again. False where it fails or is cancelled.
  Task<bool> storeAsync(Destination destination, QString loadingText, std::function<Task<>()> more = CompletedTask);
  Task<> saveAsync(Destination destination, UIProgress progress);
  Task<RequestCloseResult> closeWithoutSavingAsync(QString loadingText, UnsavedWork work = UnsavedWork::Discard);
  Task<bool> showsWhatIsAwayAsync() const;
  /// Its imported files lay in a folder that somebody has renamed or deleted. Another project may have its name by now:
  /// then the package has changed, and there is none to replace.
  Task<bool> hasLostItsFolderAsync(std::shared_ptr<IProjectFileInfo> replaced) const;
  /// Saves, runs `more`, and opens the project anew.
  Task<> reopenAsync(Destination destination, QString loadingText, std::function<Task<>()> more = CompletedTask);
  /// Whether a reset would lose what a presenter has not saved.
  bool holdsPresentersWork() const;
  /// As at a start: its location may be back, or away. Null where the start page has to follow.
  Task<std::shared_ptr<IUniverseInfo>> chooseKioskUniverseAsync() const;
  void logQuitting(const QString& action) const;

  const std::shared_ptr<AppService> _app = Resolve<AppService>();
  const std::shared_ptr<Core::UI::Project> _project;
  bool _isUnderWay = false;
  Subscription _othersGoOn;               // While somebody saves.
  TaskSource<> _end;                      // Of the way that is taken.
  std::shared_ptr<IAppActivation> _next;  // The last that has come while the project is being closed.
};

}  // namespace Ivra::UI
