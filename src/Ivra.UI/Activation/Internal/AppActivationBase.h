#pragma once
#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.UI/Services/Shell/AppActivation.h"

namespace Ivra::UI {

/// What the activations from outside share. One that finds nothing to open fails, and so tells the user why.
class AppActivationBase : public IAppActivation {
 public:
  Task<> HandleAsync(AppActivationUIContext context) final;
  QString UIString() const override;

 protected:
  /// For the log of user actions.
  struct Trace {
    QString UIAction;
    UIActionProperties UIParameters;
  };

  explicit AppActivationBase(const char* loggerName) : Log(loggerName) {}

  virtual Task<> HandleCoreAsync(AppActivationUIContext context) = 0;
  virtual std::optional<Trace> GetTrace() const { return std::nullopt; }
  void Decline() { Handled = false; }

  /// On the board, where a crash may have brought it back.
  static bool IsOpen(const ProjectInfo& project);
  static void OpenProject(const ProjectInfo& project, JsonObject data = {});
  static void OpenUniverse(std::shared_ptr<IUniverseInfo> universe);
  /// The open project's, or else a new one's.
  static void PutOnBoard(std::vector<std::shared_ptr<IIvraFile>> files);

  const Logger Log;
};

}  // namespace Ivra::UI
