#include "Ivra.UI/Setup/App.h"

#include <QFileInfo>
#include <QIcon>
#include <QPalette>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.UI/Activation/DefaultAppActivation.h"
#include "Ivra.UI/Activation/FileActivation.h"
#include "Ivra.UI/Setup/Setup.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"Setup"};

QtMessageHandler printMessage = nullptr;

/// Nobody watches a wall display's terminal.
void logQtMessage(QtMsgType type, const QMessageLogContext& context, const QString& message) {
  if (type != QtDebugMsg && type != QtInfoMsg) Logger("Qt").Warn(message);
  printMessage(type, context, message);
}

Framework::ApplicationTheme systemTheme() {
  const bool isDark = QGuiApplication::palette().window().color().lightnessF() < 0.5f;
  return isDark ? Framework::ApplicationTheme::Dark : Framework::ApplicationTheme::Light;
}

std::shared_ptr<IAppActivation> activationOf(const QStringList& arguments) {
  std::vector<FilePath> files;
  for (const QString& argument : arguments) files.emplace_back(QFileInfo(argument).absoluteFilePath());
  if (files.empty()) return std::make_shared<DefaultAppActivation>();
  return std::make_shared<FileActivation>(std::move(files));
}

}  // namespace

App::App(int& argc, char** argv) : QGuiApplication(argc, argv) {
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
  int exitCode = EXIT_FAILURE;
  printMessage = qInstallMessageHandler(logQtMessage);
  try {
    Setup::StartMeUp(std::move(plugins), systemTheme());
    Setup::ActivateShell(activationOf(arguments().mid(1)));
    exitCode = exec();
  } catch (...) {
    qCritical().noquote() << "The application cannot start:" << MessageOf(std::current_exception());
  }
  qInstallMessageHandler(printMessage);
  Setup::ShutDown();
  return exitCode;
}

bool App::notify(QObject* receiver, QEvent* event) {
  try {
    return QGuiApplication::notify(receiver, event);
  } catch (...) {
    Setup::OnUnHandledException(std::current_exception());
    return true;
  }
}

}  // namespace Ivra::UI
