#include "Ivra.UI/Setup/App.h"

#include <QDBusConnection>
#include <QDir>
#include <QIcon>
#include <QPalette>
#include <QQmlEngine>
#include <QQuickView>
#include <QSessionManager>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Platform/DesktopWindows.h"
#include "Ivra.Platform/Devices/X11Pointers.h"
#include "Ivra.Platform/Engines.h"
#include "Ivra.Platform/Environment.h"
#include "Ivra.Platform/Processes/EndRequests.h"
#include "Ivra.Platform/Processes/ProgramWatch.h"
#include "Ivra.Platform/Processes/StartAnew.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Activation/Activations.h"
#include "Ivra.UI/Controls/Standby/IdleTimer.h"
#include "Ivra.UI/Services/Dialogs/DialogViewModels.h"
#include "Ivra.UI/Services/Shell/UIService.h"
#include "Ivra.UI/Setup/Internal/CloudBackgroundTask.h"
#include "Ivra.UI/Setup/Internal/ShaderCache.h"
#include "Ivra.UI/Setup/Setup.h"

namespace Ivra::UI {
namespace {

using Platform::Invocation, Platform::SingleInstance;

constexpr Logger logger{"Setup"};

constexpr auto RefreshSwitch = "--refresh";
constexpr auto HelpSwitch = "--help";
constexpr auto VersionSwitch = "--version";
constexpr auto PatienceWithRunningProgram = 30s;
constexpr Milliseconds LongestKeeping = 10s;  // Desktops are less patient than that with a program that they end.
constexpr auto LongestWriting = 30s;
constexpr int StartsAnew = 75;  // Where it can't, its service takes this for a failure, and tries again.
constexpr auto Usage = R"(kova                       starts Kova, or brings it to the front
kova PROJECT.kova          opens the project
kova FILE...               puts the files on the board
kova kova://LINK           opens a project or a universe, or adds a location
kova addsource             adds the working folder as a location of universes
kova autolocalsource PATH  lets the working folder stand for a path in the settings
kova --share [FILE|URL]... shows them, or the clipboard, and asks whether to put them on the board
kova --refresh             brings cloud universes up to date, without a window
kova --version             prints its version)";

QtMessageHandler printMessage = nullptr;
bool isSystemEnding = false;

/// Nobody watches a wall display's terminal.
void logQtMessage(QtMsgType type, const QMessageLogContext& context, const QString& message) {
  if (type != QtDebugMsg && type != QtInfoMsg) Logger("Qt").Warn(message);
  printMessage(type, context, message);
}

Framework::ApplicationTheme systemTheme() {
  const bool isDark = QGuiApplication::palette().window().color().lightnessF() < 0.5f;
  return isDark ? Framework::ApplicationTheme::Dark : Framework::ApplicationTheme::Light;
}

/// Where Qt can't open a display, it advises to install the program again, and aborts.
void endWithoutDisplay(QtMsgType type, const QMessageLogContext& context, const QString& message) {
  if (type != QtFatalMsg) return printMessage(type, context, message);
  std::fputs("Kova needs a display. Start it from a desktop.\n", stderr);
  std::_Exit(EXIT_FAILURE);
}

/// Has to run before Qt looks for a display.
int& withDisplayOnlyIfNeeded(int& argc, char** argv) {
  printMessage = qInstallMessageHandler(endWithoutDisplay);
  const std::string_view only = argc == 2 ? argv[1] : "";
  if (only == RefreshSwitch || only == HelpSwitch || only == VersionSwitch) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QPA_PLATFORMTHEME", "generic");
  }
  return argc;
}

/// Nobody can be asked any more: what is open is offered by the next start, or goes.
Task<> leaveWorkAsync(UnsavedWork work) {
  const auto app = TryResolve<AppService>();
  if (!app) co_return;
  const Task<> leaving = work == UnsavedWork::Keep ? app->KeepWorkAsync() : app->CloseProjectAsync();
  co_await WithTimeout(leaving, LongestKeeping, "The last backup takes too long.");
}

Task<> leaveWorkAndExitAsync(int exitCode = EXIT_SUCCESS) {
  logger.Info(exitCode == StartsAnew ? "The program starts anew" : "The system ends the program");
  isSystemEnding = true;
  // The next start on a shared computer is somebody else's.
  const UnsavedWork work = Platform::Environment::IsSharedComputer() ? UnsavedWork::Discard : UnsavedWork::Keep;
  if (const auto failure = co_await FailureOf(leaveWorkAsync(work)))
    logger.Error("Failed to leave the open project", failure);
  QCoreApplication::exit(exitCode);
}

/// Nobody sees the terminal of a program that was started by its icon, and there are no services yet.
void tellThatItRunsElsewhere() {
  const auto message = MakeShared<QuestionDialogViewModel>(
      Question{.Title = Res::Get("Setup.RunsElsewhere.Title"), .Text = Res::Get("Setup.RunsElsewhere.Text")});
  QQuickView window;
  window.engine()->addImportPath("qrc:/");
  window.setInitialProperties({{"viewModel", QVariant::fromValue(message.get())}});
  window.setSource(QUrl(QuestionDialogViewModel::View));
  window.setResizeMode(QQuickView::SizeRootObjectToView);
  window.resize(800, 400);
  window.show();
  message->ClosedAsync().WhenDone(QCoreApplication::quit);
  QCoreApplication::exec();
}

void startKioskAnew() {
  Safe::Check([]() -> Task<> {
    if (Resolve<ISettings>()->Get(Settings::Kiosk)) co_await leaveWorkAndExitAsync(StartsAnew);
  }).RunInUIAndForget();
}

/// It runs on, but loads no engine any more. A kiosk's visitors could not start it again: it does so itself once they
/// have left, as a reset counts it, and at once where one of them wants such an engine.
void onReplaced(IdleTimer& visit) {
  logger.Warn("Another version has been installed while this one runs");
  const auto settings = TryResolve<ISettings>();
  if (settings && settings->Get(Settings::Kiosk)) {
    visit.SetMinutes(settings->Get(Settings::Workspace::AutoResetInterval));
    return Platform::SetReplacedEngineHandler(startKioskAnew);
  }
  if (const auto notices = TryResolve<INoticeService>()) notices->Tell(Res::Get("Setup.Replaced"), [] {});
}

bool onStartedAgain(const Invocation& invocation) {
  QWindow* window = Resolve<UIService>()->Window();
  if (!window || !window->isVisible()) return false;  // We are beginning or ending: it asks again.
  Platform::UseActivationToken(invocation.ActivationToken);
  Platform::BringToFront(*window);
  // A plain launch must not replace an activation that still waits for its page.
  if (!invocation.Arguments.isEmpty()) Setup::ActivateShell(ActivationFromArgs(invocation));
  return true;
}

}  // namespace

App::App(int& argc, char** argv) : QGuiApplication(withDisplayOnlyIfNeeded(argc, argv), argv) {
  qInstallMessageHandler(printMessage);
  // Qt has just taken the user's locale over. With its decimal commas, libraries would write damaged workbooks, and mpv
  // would refuse to play. Qt's own texts don't ask the process.
  std::setlocale(LC_NUMERIC, "C");
  const auto& package = Platform::ApplicationPackage::Current();
  setApplicationName(package.Name);
  setApplicationVersion(package.Version.AsString());
  setDesktopFileName(package.Name);
  setWindowIcon(QIcon(":/Ivra/Framework/UI/Style/logo.svg"));
  connect(this, &QGuiApplication::applicationStateChanged, [](Qt::ApplicationState state) {
    if (state == Qt::ApplicationSuspended) logger.Info("Suspending app.");
  });
}

int App::Run(SetupHandler plugins) {
  const QStringList given = arguments().mid(1);
  const auto print = [](const char* text) { return std::puts(text) < 0 ? EXIT_FAILURE : EXIT_SUCCESS; };
  if (given == QStringList(HelpSwitch)) return print(Usage);
  if (given == QStringList(VersionSwitch)) return print(qPrintable(applicationVersion()));
  return given == QStringList(RefreshSwitch) ? refreshOnce(std::move(plugins)) : runWithWindow(std::move(plugins));
}

int App::runWithWindow(SetupHandler plugins) {
  const Invocation invocation{arguments().mid(1), FilePath(QDir::currentPath()), Platform::TakeActivationToken()};
  SingleInstance instance(ApplicationData::Root(), onStartedAgain);
  const auto outcome = instance.ClaimOrHandOver(invocation, QDeadlineTimer(PatienceWithRunningProgram));
  if (outcome == SingleInstance::Outcome::HandedOver) {
    Platform::AnnounceNoWindow();
    return EXIT_SUCCESS;
  }
  Platform::UseActivationToken(invocation.ActivationToken);
  if (outcome == SingleInstance::Outcome::NoAnswer) {
    qCritical() << "The application runs already, but does not answer.";
    tellThatItRunsElsewhere();
    return EXIT_FAILURE;
  }
  Setup::SecureShaderCache();  // Before the next line's thread, which reads the environment that this may change.
  Safe::Forget(RunInBackground([] { QDBusConnection::sessionBus(); }));  // The first view would wait for it.
  Platform::SeparateX11Pointers();
  const Platform::EndRequests ends([] { Safe::Forget("EndRequests", leaveWorkAndExitAsync()); });
  const FilePath program(applicationFilePath());
  IdleTimer visit;
  const Subscription leaving = visit.Idle.Subscribe(startKioskAnew);
  const Platform::ProgramWatch updates(program, [&] { onReplaced(visit); });
  connect(this, &QGuiApplication::commitDataRequest, this, [this](QSessionManager&) {
    logger.Info("The desktop's session ends");
    _isDesktopEnding = true;
    Safe::Forget("commitDataRequest", leaveWorkAsync(UnsavedWork::Keep));  // It may go on yet.
  });
  const int exitCode =
      runServices(std::move(plugins), instance, [&] { Setup::ActivateShell(ActivationFromArgs(invocation)); });
  if (exitCode == StartsAnew) Platform::StartAnew(program);
  return exitCode;
}

/// A user who starts the program goes first: the refresh ends with this process, which gives the profile up.
int App::refreshOnce(SetupHandler plugins) {
  SingleInstance instance(ApplicationData::Root(), [](const Invocation&) {
    logger.Info("Background task canceled: the application is starting");
    QCoreApplication::exit(EXIT_SUCCESS);
    return false;
  });
  if (!instance.TryClaim()) return EXIT_SUCCESS;  // The running program refreshes by itself.
  return runServices(std::move(plugins), instance, [] {
    Resolve<IMicrosoftAccountsService>()->SetUnattended();
    const Task<bool> run = Setup::CloudBackgroundTask::RunAsync();
    run.WhenDone([run] { QCoreApplication::exit(run.Result() ? EXIT_SUCCESS : EXIT_FAILURE); });
  });
}

int App::runServices(SetupHandler plugins, SingleInstance& instance, const std::function<void()>& begin) {
  int exitCode = EXIT_FAILURE;
  printMessage = qInstallMessageHandler(logQtMessage);
  try {
    Setup::StartMeUp(std::move(plugins), systemTheme());
    begin();
    exitCode = exec();
  } catch (...) {
    qCritical().noquote() << "The application cannot start:" << MessageOf(std::current_exception());
  }
  instance.StopListening();
  qInstallMessageHandler(printMessage);
  Setup::ShutDown();
  // Qt waits for whatever is still being written. On a share that has fallen silent, that would keep this process, and
  // with it the work from the user's next session.
  const auto limit = duration_cast<Milliseconds>(LongestWriting);
  if (isSystemEnding && !QThreadPool::globalInstance()->waitForDone(limit.count())) std::_Exit(exitCode);
  return exitCode;
}

bool App::notify(QObject* receiver, QEvent* event) {
  try {
    if (event->type() != QEvent::Quit || !_isDesktopEnding) return QGuiApplication::notify(receiver, event);
    Safe::Forget("Quit", leaveWorkAndExitAsync());  // Qt would close the window, and that asks.
    return true;
  } catch (...) {
    Setup::OnUnHandledException(std::current_exception());
    return true;
  }
}

}  // namespace Ivra::UI
