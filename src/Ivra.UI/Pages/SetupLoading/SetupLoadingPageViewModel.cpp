// The road of a start, from the waiting screen to the first page.
#include "Ivra.UI/Pages/SetupLoading/SetupLoadingPageViewModel.h"

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Text/DateCulture.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Pages/ProjectLoading/EnterProject.h"
#include "Ivra.UI/Pages/ProjectLoading/KioskUniverse.h"
#include "Ivra.UI/Pages/Start/Notifications/NotificationsService.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Pages/Tutorial/TutorialPageViewModel.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"
#include "Ivra.UI/Services/Shell/UIService.h"

namespace Ivra::UI {
namespace {

/// What a crash has left. Work that may have caused it, or be a stranger's, opens only if its user wants it.
Task<std::optional<ProjectInfo>> recoverAsync() {
  const auto app = Resolve<AppService>();
  if (auto recovered = co_await app->RecoverLastProjectAsync()) co_return recovered;

  const auto storage = Resolve<AppStorageService>();
  const bool isShared = Resolve<ISettings>()->IsSharedMode();
  for (const SetAsideWork& work : co_await storage->GetSetAsideWorkAsync()) {
    const QString name = work.Name.isEmpty() ? Res::Get("Project") : work.Name;
    const Question question{
        .Title = Res::Format("SetupLoading.SetAside.Title", name),
        .Text = Res::Format(
            "SetupLoading.SetAside.Text",
            Framework::DateCulture(Res::GetCurrentCulture()).toString(work.ChangedAt, QLocale::ShortFormat)),
        .Hint = Res::Get(isShared ? "SetupLoading.SetAside.SharedHint" : "SetupLoading.SetAside.Hint"),
        .Primary = Res::Get("SetupLoading.SetAside.Open"),
        .Secondary = Res::Get("SetupLoading.SetAside.Delete"),
        .Close = Res::Get("SetupLoading.SetAside.Later")};
    const DialogResult choice = co_await Resolve<IDialogService>()->AskAsync(question);
    if (choice == DialogResult::Primary) co_return co_await app->RecoverLastProjectAsync(work);
    if (choice == DialogResult::Secondary) co_await storage->DiscardSetAsideAsync(work);
  }
  co_return std::nullopt;
}

/// The first step that applies wins. Where none leads anywhere, the start page follows.
Task<> leadToFirstPageAsync(std::shared_ptr<IAppActivation> activation) {
  const auto app = Resolve<AppService>();
  co_await Resolve<AppStorageService>()->ForgetVisitorsAsync();

  // A kiosk shows its universe, whatever it was asked for.
  if (Resolve<ISettings>()->Get(Settings::Kiosk)) {
    co_await TryEnterKioskAsync();
    co_return;
  }

  // The work that a crash has left comes before anything new. There may be some before the first steps: from a kiosk.
  if (const auto recovered = co_await recoverAsync()) {
    activation->Handled = false;  // Its board gets it, as if it had come later.
    co_return EnterProject([&](AppService& opener) { opener.OpenProject(*recovered); });
  }

  if (app->DisplayTutorial()) {
    activation->Handled = false;  // The start page gets it afterwards.
    co_return Resolve<IUIService>()->NavigateTo<TutorialPageViewModel>();
  }

  co_await activation->HandleAsync(AppActivationUIContext::SetupLoading);
}

Task<bool> offerToQuitAsync(std::exception_ptr failure) {
  Logger("SetupLoadingPageViewModel").UIException(failure, "onLoaded");
  const Question question{.Title = Res::Get("SetupLoading.Failed.Title"),
                          .Text = MessageOf(failure),
                          .Hint = Res::Get("SetupLoading.Failed.Hint"),
                          .Primary = Res::Get("SetupLoading.Failed.Quit"),
                          .Close = Res::Get("SetupLoading.Failed.Continue"),
                          .IsFailure = true};
  co_return co_await Resolve<IDialogService>()->AskAsync(question) == DialogResult::Primary;
}

}  // namespace

Task<> SetupLoadingPageViewModel::HandleActivationAsync(std::shared_ptr<IAppActivation> activation) {
  const auto self = SharedFrom(this);
  if (std::exchange(_isDeciding, true)) {
    activation->Handled = false;  // A second start: it waits for the first page.
    co_return;
  }

  if (const auto failure = co_await FailureOf(Resolve<IStartStages>()->EnsureShellInitializedAsync())) {
    if (co_await offerToQuitAsync(failure)) co_return Resolve<UIService>()->CloseWindow();
  } else {
    Safe::Run("onLoaded", [] { Resolve<NotificationsService>()->Initialize(); });
    co_await Resolve<ITaskService>()->CheckAsync([activation] { return leadToFirstPageAsync(activation); });
  }
  if (const auto ui = TryResolve<IUIService>(); ui && ui->CurrentPage() == self) ui->NavigateTo<StartPageViewModel>();
}

}  // namespace Ivra::UI
