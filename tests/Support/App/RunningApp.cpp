/*
 * Starts the application's services on a temporary profile, opens its window and reads back its
 * log. The services start in the first base class, because openWindow, which feeds the second one,
 * already resolves the UI service.
 */
#include "Support/App/RunningApp.h"

#include "Ivra.Framework/Storage/ApplicationDataContainer.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.UI/Activation/DefaultAppActivation.h"
#include "Ivra.UI/Pages/SetupLoading/SetupLoadingPageViewModel.h"
#include "Ivra.UI/Services/Logging/LoggerService.h"
#include "Support/FakeDesktop.h"

namespace Ivra::Testing {
namespace {

QQuickWindow& openWindow(const AppOptions& options) {
  UI::Setup::ActivateShell(options.Activation ? options.Activation : std::make_shared<UI::DefaultAppActivation>());
  QQuickWindow& window = *Resolve<UI::UIService>()->Window();
  window.resize(options.Size);
  window.show();
  return window;
}

}  // namespace

StartedApp::StartedApp(UI::SetupHandler plugins) {
  // Stands before the first write, so that a profile outside the temporary folder is left
  // untouched.
  if (!ApplicationData::Root().IsInside(FilePath(QDir::tempPath())))
    throw InvalidOperationException("Tests never run on a real profile.");
  InstallFakeDesktop();
  // A test that wants the tutorial stores true.
  if (const ApplicationDataContainer data; data.Value("app.firstRun").IsNull()) data.SetValue("app.firstRun", false);
  UI::Setup::StartMeUp(std::move(plugins));
}

QStringList StartedApp::Log() const {
  QFile file(WaitFor(Resolve<UI::LoggerService>()->GetLastLogFileAsync()).value().ToString());
  if (!file.open(QFile::ReadOnly)) throw InvalidOperationException("The log cannot be read.");
  // Splits at time stamps that begin a line, not at line ends, so an entry of several lines stays
  // whole. The stamp is cut away with the split, which lets Troubles look for the level at the
  // entry's start.
  static const QRegularExpression time(R"((^|\n)\d{4}-\d\d-\d\d \d\d:\d\d:\d\d [+-]\d\d:\d\d )");
  return QString::fromUtf8(file.readAll()).trimmed().split(time, Qt::SkipEmptyParts);
}

QStringList StartedApp::Troubles() const { return Log().filter(QRegularExpression(R"(^\[(WRN|ERR|FTL)\])")); }

RunningApp::RunningApp(AppOptions options) : StartedApp(options.Plugins), WindowDriver(openWindow(options)) {
  if (!options.WaitsForStart) return;
  WaitFor(Resolve<UI::IStartStages>()->EnsureShellFullyInitializedAsync());
  WaitUntil([this] { return !Page<UI::SetupLoadingPageViewModel>(); });
  Settle();
}

}  // namespace Ivra::Testing
