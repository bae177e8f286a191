#pragma once
#include <QGuiApplication>

#include "Ivra.Platform/Processes/SingleInstance.h"
#include "Ivra.UI/Setup/SetupHandler.h"

namespace Ivra::UI {

/// The process: what only the real program does, and no test.
class App final : public QGuiApplication {
 public:
  App(int& argc, char** argv);

  /// Does what the command line asks: runs until the window is closed, or hands its arguments to the program that
  /// runs already. Gives the exit code.
  int Run(SetupHandler plugins);

  /// A failure that escapes from an event is logged, and the program goes on.
  bool notify(QObject* receiver, QEvent* event) override;

 private:
  int runWithWindow(SetupHandler plugins);
  int refreshOnce(SetupHandler plugins);
  int runServices(SetupHandler plugins, Platform::SingleInstance& instance, const std::function<void()>& begin);

  bool _isDesktopEnding = false;  // Or was, if somebody has called the logout off.
};

}  // namespace Ivra::UI
