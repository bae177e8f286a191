/*
 * Prepares the current project behind a progress page and then moves on. After success the
 * project's page follows; after a failure or a cancellation the project is closed and the start
 * page returns. Cancelling and closing the window both go through cancel, which stops the shared
 * token; prepareAsync then ends with an exception, and initializeAsync does the leaving.
 */
#include "Ivra.UI/Pages/ProjectLoading/ProjectLoadingPageViewModel.h"

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core.UI/Services/App/TellMistakes.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Pages/Project/ProjectPageViewModel.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"
#include "Ivra.UI/Services/Shell/UIService.h"

namespace Ivra::UI {
namespace {

/// Files get a head start: the pool then reads and converts them while the home thread makes the project's page.
Task<> importAsync(std::vector<std::shared_ptr<IIvraFile>> files) {
  constexpr Milliseconds headStart = 20ms;
  const auto app = Resolve<AppService>();
  app->ImportFiles(files);
  std::vector<Task<>> preparing;
  // The snapshot is taken after the import, so that it includes what the import has put on the
  // board.
  for (const auto& shown : app->RequireProject()->Workspace().Snapshot()) preparing.push_back(shown->PrepareAsync());
  // A timeout or a file that fails is swallowed here, and so does not count as a failure to
  // prepare the project.
  co_await FailureOf(WithTimeout(WhenAll(preparing), headStart, {}));
}

}  // namespace

void ProjectLoadingPageViewModel::OnNavigatedTo() { Safe::Forget(initializeAsync()); }

Task<> ProjectLoadingPageViewModel::initializeAsync() {
  const auto self = SharedFrom(this);
  const auto tasks = Resolve<ITaskService>();
  const auto ui = Resolve<UIService>();
  const bool isKiosk = Resolve<ISettings>()->Get(Settings::Kiosk);  // Nobody would close a dialog.
  // Rethrow hands the failure on after the task service has dealt with it, since the branches
  // below need it.
  const auto failure =
      co_await FailureOf(tasks->CheckAsync([this] { return prepareAsync(); }, {.Silent = isKiosk, .Rethrow = true}));
  if (!failure) {
    ui->NavigateTo<ProjectPageViewModel>();
    if (_args.IsForAuthor && !isKiosk)
      Safe::Forget("TellMistakes", Core::UI::TellMistakesAsync(Resolve<AppService>()->RequireProject()));
  } else {
    if (!IsCancellation(failure)) ClassLogger().Warn("Failed to prepare project", failure);
    // The project is closed before the start page returns, and an error in closing does not keep
    // the visitor here.
    co_await tasks->CheckAsync([] { return Resolve<AppService>()->CloseProjectAsync(); }, {.Silent = true});
    ui->GoBackTo<StartPageViewModel>();
  }
  // This waits until the end, so that a cancelled project has been closed before the window goes.
  if (_closesWindow) ui->CloseWindow();
}

bool ProjectLoadingPageViewModel::OnCloseRequested() {
  cancel();
  // The first request gets false, and initializeAsync closes the window later. From the second on
  // the answer is true.
  return std::exchange(_closesWindow, true);
}

Task<> ProjectLoadingPageViewModel::prepareAsync() {
  const std::stop_token token = _cancellation.get_token();
  co_await WaitAsync(Resolve<IStartStages>()->EnsureShellFullyInitializedAsync(), token);

  const auto progress = std::make_shared<UIProgressInfo>();
  // Declared after the progress object that its callback refers to, the subscription is also
  // destroyed before it.
  const Subscription following = progress->Changed.Subscribe([&] { onProgress(*progress); });
  co_await Resolve<AppService>()->PrepareProjectAsync({progress, token});
  // A stop that came too late for the preparation to notice still counts, here before the import
  // and once more after it.
  ThrowIfStopped(token);
  if (!_args.FilesToImport.empty()) co_await importAsync(_args.FilesToImport);
  ThrowIfStopped(token);
}

void ProjectLoadingPageViewModel::onProgress(const UIProgressInfo& report) {
  // Late reports must not overwrite the message that cancel has set.
  if (!CanCancel()) return;
  SetAction(report.UIMessage());
  SetDetails(report.Details());
  // A value of -1 stands for progress that is not known.
  SetProgressValue(report.Progress().value_or(-1));
}

RelayCommand* ProjectLoadingPageViewModel::CancelCommand() {
  return GetCheckCommand("ProjectLoading.Cancel", [this] { cancel(); }, {.CanExecute = [this] { return CanCancel(); }});
}

void ProjectLoadingPageViewModel::cancel() {
  SetCanCancel(false);
  SetAction(Res::Get("ProjectPageLoading.Cancelling"));
  SetDetails({});
  SetProgressValue(-1);
  // Stop callbacks run inside this call, so the page is brought up to date first. A repeated
  // request has no further effect.
  _cancellation.request_stop();
}

}  // namespace Ivra::UI
