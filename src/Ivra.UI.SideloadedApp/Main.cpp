#include "Ivra.UI/Setup/App.h"

namespace {

/// The program's plug-in libraries, one a line. Each also has a line in CMakeLists.txt.
Ivra::UI::SetupHandler plugins() {
  return {
      .BackgroundPlugins = {},
      .ShellPlugins = {},
      .OtherPlugins = {},
  };
}

}  // namespace

int main(int argc, char** argv) { return Ivra::UI::App(argc, argv).Run(plugins()); }
