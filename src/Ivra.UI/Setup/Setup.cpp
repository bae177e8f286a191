#include "Ivra.UI/Setup/Setup.h"

#include <QElapsedTimer>

#include "Ivra.Core.UI/Services/ProjectService.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/DiscreetLog.h"
#include "Ivra.Framework/Services/Analytics/IAnalyticsClient.h"
#include "Ivra.Framework/Services/Analytics/IvraAnalyticsData.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Platform/Environment.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"
#include "Ivra.UI/Pages/SetupLoading/SetupLoadingPageViewModel.h"
#include "Ivra.UI/Services/Logging/LoggerService.h"
#include "Ivra.UI/Services/Shell/UIService.h"
#include "Ivra.UI/Setup/Internal/CompositionRoot.h"
#include "Ivra.UI/Setup/Internal/Stages.h"

namespace Ivra::UI::Setup {
namespace {

constexpr Logger logger{"Setup"};
constexpr Milliseconds LongestClosing = 5s;

std::shared_ptr<Framework::ILoggerFactory> loggerFactoryBefore;

void writeBanner() {
  namespace Environment = Platform::Environment;
  const auto& package = Platform::ApplicationPackage::Current();
  logger.Info('\n' + QString(88, '-'));
  const auto write = [](const QString& line) { DiscreetLog::Write("Setup", Framework::LogEntryLevel::Info, line); };
  write("🎵 Start me up! 🎵 " + package.DisplayName + ' ' + package.Version.AsString(true));
  write(QString("%1 (%2) %3 %4 (%5) %6")
            .arg(QSysInfo::prettyProductName(), QSysInfo::buildCpuArchitecture(), QSysInfo::kernelVersion(),
                 Environment::DeviceModel(), Environment::DeviceManufacturer(), "Linux.Desktop"));
}

/// "00:00:00.0012345"
QString timeSpanOf(qint64 nanoseconds) {
  constexpr qint64 second = 1'000'000'000;
  return QTime(0, 0).addSecs(static_cast<int>(nanoseconds / second)).toString("HH:mm:ss") +
         QString::asprintf(".%07lld", nanoseconds % second / 100);
}

Task<> reportAsync(std::exception_ptr failure) {
  try {
    if (Resolve<Framework::IvraAnalyticsData>()->AnalyticsAllowed())
      Resolve<Framework::IAnalyticsClient>()->TrackError(failure);
    co_await Resolve<ITaskService>()->OnExceptionAsync(failure, true);
  } catch (...) {
    logger.Warn("Failed track unhandled exception" + MessageOf(failure), std::current_exception());
  }
}

void finishPendingWork() {
  for (const QDeadlineTimer patience(2000); Framework::HasJobs() && !patience.hasExpired();) QThread::msleep(1);
  for (int turn = 0; turn < 100 && Framework::HasPostedWork(); ++turn) QCoreApplication::sendPostedEvents();
}

/// Ends what still writes into the session of a project that is being opened, used or closed. That is let go with the
/// services, and another program may open it.
void stopProjects() {
  if (!Ioc::Instance().IsBuilt<ProjectService>()) return;
  const Task<> stopping = Resolve<ProjectService>()->StopAsync();
  for (const QDeadlineTimer patience(LongestClosing); !stopping.IsDone() && !patience.hasExpired();) {
    QCoreApplication::processEvents();
    QThread::msleep(1);
  }
  // On a disk that does not answer. The session stays locked until this process is gone.
  if (!stopping.IsDone()) static const auto keepsIt = Resolve<AppStorageService>();
}

/// On a shared computer the next one to come is somebody else. What is copied of their clouds goes with their accounts.
void forgetAccounts() {
  if (Platform::Environment::IsSharedComputer() && Ioc::Instance().IsBuilt<IMicrosoftAccountsService>())
    Safe::Forget("forgetAccounts", Resolve<IMicrosoftAccountsService>()->ForgetAccountsAsync());
}

}  // namespace

void StartMeUp(SetupHandler handler, Framework::ApplicationTheme systemTheme) {
  QElapsedTimer stopwatch;
  stopwatch.start();
  Ioc::Instance().Register<LoggerService>();
  loggerFactoryBefore = Framework::SetLoggerFactory(Resolve<LoggerService>());
  Framework::SetUnobservedFailureHandler(OnUnHandledException);
  const bool isShared = Platform::Environment::IsSharedComputer();
  DiscreetLog::Switch(isShared);
  writeBanner();

  RegisterServices();
  if (isShared) Resolve<Framework::IvraAnalyticsData>()->SetPolicy(Framework::AnalyticsPolicy::Disabled);
  Ioc::Instance().RegisterInstance<IStartStages>(std::make_shared<Stages>(std::move(handler)));
  Resolve<UIService>()->SetSystemTheme(systemTheme);
  logger.Info("Services registered, start me up ended in " + timeSpanOf(stopwatch.nsecsElapsed()));
}

void ActivateShell(std::shared_ptr<IAppActivation> activation) {
  logger.Info("Activate shell");
  Resolve<UIService>()->ActivateShell(std::move(activation), Framework::Page::Of<SetupLoadingPageViewModel>());
}

void OnUnHandledException(std::exception_ptr failure) noexcept {
  logger.Fatal("UnHandledException: " + Framework::Describe(failure));
  Safe::Check([failure] { return reportAsync(failure); }, "OnUnHandledException").RunInUIAndForget();
}

void ShutDown() {
  if (const auto ui = TryResolve<UIService>()) ui->CloseShell();
  forgetAccounts();
  stopProjects();
  finishPendingWork();
  Framework::SetUnobservedFailureHandler({});
  Ioc::Instance().Clear();
  finishPendingWork();
  Framework::SetLoggerFactory(std::exchange(loggerFactoryBefore, {}));
  DiscreetLog::Switch(false);
}

}  // namespace Ivra::UI::Setup
