#include "Ivra.BasePlugin/PluginRegistar.h"
#include "Ivra.CorePlugin/PluginRegistar.h"
#include "Ivra.DocumentConversionPlugin/PluginRegistar.h"
#include "Ivra.NdiPlugin/PluginRegistar.h"
#include "Ivra.SlideshowPlugin/PluginRegistar.h"
#include "Ivra.UI/Items/PluginRegistar.h"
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
              PluginAssembly::Of<Ivra::UI::Items::PluginRegistar>("Built-in items"),
              PluginAssembly::Of<Ivra::CorePlugin::PluginRegistar>("Core plugins"),
              PluginAssembly::Of<Ivra::BasePlugin::PluginRegistar>("Base plugins"),
              PluginAssembly::Of<Ivra::DocumentConversionPlugin::PluginRegistar>("Document conversion"),
              PluginAssembly::Of<Ivra::SlideshowPlugin::PluginRegistar>("Slideshows"),
              PluginAssembly::Of<Ivra::NdiPlugin::PluginRegistar>("NDI"),
          },
  };
}

}  // namespace

int main(int argc, char** argv) { return Ivra::UI::App(argc, argv).Run(plugins()); }
