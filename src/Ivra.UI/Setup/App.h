#pragma once
#include <QGuiApplication>

#include "Ivra.UI/Setup/SetupHandler.h"

namespace Ivra::UI {

/// The process: what only the real program does, and no test.
class App final : public QGuiApplication {
 public:
  App(int& argc, char** argv);

  /// Until the window is closed. Gives the exit code.
  int Run(SetupHandler plugins);

  /// A failure that escapes from an event is logged, and the program goes on.
  bool notify(QObject* receiver, QEvent* event) override;
};

}  // namespace Ivra::UI
