#pragma once
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.UI/Services/Shell/IStartStages.h"
#include "Ivra.UI/Services/Shell/UIService.h"
#include "Ivra.UI/Setup/Setup.h"
#include "Support/UI/WindowDriver.h"

namespace Ivra::Testing {

struct AppOptions {
  UI::SetupHandler Plugins;
  /// By default a plain launch.
  std::shared_ptr<UI::IAppActivation> Activation;
  QSize Size{1280, 800};
  /// Without it, the constructor returns with the waiting screen perhaps still shown.
  bool WaitsForStart = true;
};

/// The application's services and log, without a window, on the temporary profile that each test and benchmark has.
/// A service that was registered before stands in for the real one. A second one after the first is a restart.
class StartedApp {
 public:
  explicit StartedApp(UI::SetupHandler plugins = {});
  StartedApp(const StartedApp&) = delete;
  ~StartedApp() { UI::Setup::ShutDown(); }

  UI::UIService& Shell() const { return *Resolve<UI::UIService>(); }

  /// The log file's entries so far, each as "[INF] Setup > Activate shell".
  QStringList Log() const;
  /// Those at Warn and above.
  QStringList Troubles() const;
};

/// The whole application in its window, with hands to use it: `RunningApp app; app.Tap("Settings");`
/// When the constructor returns, all stages of the start have run and the first page is shown.
class RunningApp : public StartedApp, public WindowDriver {
 public:
  explicit RunningApp(AppOptions options = {});

  /// The page's view-model; null if another page is shown.
  template <class ViewModel>
  std::shared_ptr<ViewModel> Page() const {
    return std::dynamic_pointer_cast<ViewModel>(Shell().CurrentPage());
  }
  template <class ViewModel>
  std::shared_ptr<ViewModel> WaitForPage() const {
    WaitUntil([this] { return Page<ViewModel>() != nullptr; });
    return Page<ViewModel>();
  }
};

}  // namespace Ivra::Testing
