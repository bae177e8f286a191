#pragma once
#include <QString>
#include <functional>
#include <vector>

#include "Ivra.Sdk/Plugins/IPluginRegistar.h"

namespace Ivra::UI {

/// One library of plug-ins.
struct PluginAssembly {
  QString Name;
  std::function<void(Sdk::IPluginRegisterizer&)> Register;

  /// `PluginAssembly::Of<BasePlugin::PluginRegistar>("Base plugins")`
  template <class Registrar>
  static PluginAssembly Of(const QString& name) {
    return {name, [](Sdk::IPluginRegisterizer& plugins) { Registrar().Register(plugins); }};
  }
};

/// A program's plug-in libraries, by the stage of the start that registers them, each list in its order.
struct SetupHandler {
  /// Needed without a window too.
  std::vector<PluginAssembly> BackgroundPlugins;
  /// The first page waits for these.
  std::vector<PluginAssembly> ShellPlugins;
  std::vector<PluginAssembly> OtherPlugins;
  /// Runs after the shell's plug-ins. May be empty.
  std::function<void()> OnShellInitializing;
};

}  // namespace Ivra::UI
