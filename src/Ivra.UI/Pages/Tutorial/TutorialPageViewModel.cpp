#include "Ivra.UI/Pages/Tutorial/TutorialPageViewModel.h"

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Universes/IOneDriveTutorialService.h"
#include "Ivra.UI/Pages/Start/StartPageViewModel.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"
#include "Ivra.UI/Services/Shell/UIService.h"

namespace Ivra::UI {
namespace {

using enum TutorialStep;
namespace Tutorial = Settings::Tutorial;

constexpr QColor SideRoadColor{0x80, 0x80, 0x80};
constexpr QColor ConnectColor{0xFF, 0x66, 0x00};
constexpr QColor InstallColor{0x88, 0xAA, 0x00};
constexpr QColor UnreadColor{0x95, 0xBA, 0xC4};
constexpr QColor AgreeColor{0x07, 0x99, 0xC4};

std::optional<TutorialStep> sectionAfter(TutorialStep current, const ISettings& settings) {
  const bool hasCloud = Ioc::Instance().IsRegistered<Sdk::IOneDriveTutorialService>() &&
                        !settings.Get(Settings::Accounts::Microsoft::ClientIds::Graph).isEmpty();
  if (current < Cloud && hasCloud && !settings.Get(Tutorial::SkipOffice365)) return Cloud;
  if (current < DemoContents && !settings.Get(Tutorial::SkipInstallDemo)) return DemoContents;
  if (current < Analytics && !settings.Get(Tutorial::SkipAnalyticsAgreement)) return Analytics;
  if (current < End && !settings.Get(Tutorial::SkipEnd)) return End;
  return std::nullopt;
}

}  // namespace

void TutorialPageViewModel::OnNavigatedTo() {
  GoToStep(Start);
  Safe::Forget(Resolve<IStartStages>()->EnsureShellFullyInitializedAsync());
}

void TutorialPageViewModel::GoToNextSection() {
  if (const auto next = sectionAfter(_currentStep, *Resolve<ISettings>())) return GoToStep(*next);
  // A profile that can't be written must not keep the user here.
  Safe::Run([] { Resolve<AppService>()->OnTutorialCompleted(); });
  Resolve<IUIService>()->NavigateTo<StartPageViewModel>();
}

void TutorialPageViewModel::GoToStep(TutorialStep step) {
  _currentStep = step;
  switch (step) {
    case Start:
      return show("StartStep", {}, {Res::Get("Tutorial.Start.StartAction"), nextSectionCommand("Tutorial.Start")});
    case Cloud:
      return show(
          "CloudStep",
          Resolve<ISettings>()->Get(Tutorial::ForceOffice365) ? TutorialAction() : skipAction("Tutorial.SkipCloud"),
          {Res::Get("Tutorial.Cloud.Connect"), stepCommand("Tutorial.ConnectToOneDrive", CloudConnection),
           ConnectColor});
    case CloudConnection:
      show("CloudConnectionStep");
      return Safe::Forget("OnNavigatedTo", connectCloudAsync());
    case DemoContents:
      return show("DemoContentsStep", skipAction("Tutorial.SkipDemoContents"),
                  {Res::Get("Tutorial.DemoContents.Install"),
                   stepCommand("Tutorial.InstallDemoContents", DemoContentsInstallation), InstallColor});
    case DemoContentsInstallation:
      show("DemoContentsInstallationStep");
      return Safe::Forget("OnNavigatedTo", installDemoContentsAsync());
    case Analytics: {
      _hasReadAgreement = false;
      RelayCommand* quit = GetCheckCommand("Tutorial.UserScaredByAnalyticsRageQuitTheSoftware!",
                                           [] { Resolve<UIService>()->CloseWindow(); });
      return show("AnalyticsStep", {Res::Get("Exit"), quit, SideRoadColor}, agreeAction());
    }
    case End:
      return show("EndStep", {}, {Res::Get("Tutorial.End.StartAction"), nextSectionCommand("Tutorial.End")});
  }
}

void TutorialPageViewModel::show(const QString& view, TutorialAction left, TutorialAction right) {
  SetLeftAction(std::move(left));
  SetRightAction(std::move(right));
  SetStepView("qrc:/Ivra/UI/Pages/Tutorial/" + view + ".qml");
}

// The buttons

RelayCommand* TutorialPageViewModel::nextSectionCommand(const QString& actionName) {
  const auto goOn = [this]() -> Task<> {
    co_await FailureOf(Resolve<IStartStages>()->EnsureShellFullyInitializedAsync());  // The cloud's plug-in comes late.
    GoToNextSection();
  };
  return GetCheckCommand(actionName, goOn,
                         {.CanExecute = [this] { return _currentStep != Analytics || _hasReadAgreement; }});
}

RelayCommand* TutorialPageViewModel::stepCommand(const QString& actionName, TutorialStep step) {
  return GetCheckCommand(actionName, [this, step] { GoToStep(step); });
}

TutorialAction TutorialPageViewModel::skipAction(const QString& actionName) {
  return {Res::Get("Tutorial.Common.Skip"), nextSectionCommand(actionName), SideRoadColor};
}

TutorialAction TutorialPageViewModel::agreeAction() {
  return {Res::Get("Tutorial.Analytics.Agree"), nextSectionCommand("Tutorial.AgreeAnalytics"),
          _hasReadAgreement ? AgreeColor : UnreadColor};
}

void TutorialPageViewModel::OnAgreementRead() {
  if (_currentStep != Analytics) return;
  _hasReadAgreement = true;
  SetRightAction(agreeAction());
}

// The steps that work by themselves

Task<> TutorialPageViewModel::connectCloudAsync() {
  const auto self = SharedFrom(this);
  co_await Safe::Check([] { return Resolve<Sdk::IOneDriveTutorialService>()->TutorialUIAsync(); }, "OnNavigatedTo")
      .RunAsync();
  GoToNextSection();
}

Task<> TutorialPageViewModel::installDemoContentsAsync() {
  const auto self = SharedFrom(this);
  const auto progress = std::make_shared<UIProgressInfo>();
  const auto showProgress = [&] {
    SetStatus(progress->UIMessage());
    SetProgress(progress->Progress().value_or(-1));
  };
  const Subscription following = progress->Changed.Subscribe(showProgress);
  showProgress();

  const std::exception_ptr failure = co_await FailureOf(Resolve<AppService>()->InstallSampleUniversesAsync(progress));
  if (!failure) co_return GoToNextSection();
  ClassLogger().Error("Failed to install DemoContents", failure);
  co_await Resolve<IDialogService>()->ShowMessageAsync(Res::Get("Tutorial.Error.Retry"));
  GoToStep(DemoContents);
}

}  // namespace Ivra::UI
