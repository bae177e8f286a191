#include "Ivra.BasePlugin/PluginRegistar.h"
#include "Ivra.UI/Setup/App.h"

namespace {

using Ivra::UI::PluginAssembly;

/// The program's plug-in libraries, one a line. Each also has a line in CMakeLists.txt.
Ivra::UI::SetupHandler plugins() {
  return {
      .BackgroundPlugins = {},
      .ShellPlugins = {},
      .OtherPlugins =
          {
              PluginAssembly::Of<Ivra::BasePlugin::PluginRegistar>("Base plugins"),
          },
  };
}

}  // namespace

int main(int argc, char** argv) { return Ivra::UI::App(argc, argv).Run(plugins()); }
