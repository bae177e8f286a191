// The program without the plug-ins that reach clouds.
#include "Ivra.UI.SideloadedApp/Plugins.h"
#include "Ivra.UI/Setup/App.h"

int main(int argc, char** argv) {
  Ivra::UI::SetupHandler handler = Ivra::UI::ProgramPlugins();
  // Pointers let the loop change the handler's own two lists, before the application takes them
  // over. Entries with other names stay as they are.
  for (auto* plugins : {&handler.BackgroundPlugins, &handler.ShellPlugins})
    std::erase_if(*plugins, [](const auto& each) {
      return each.Name == QString("SharePoint") || each.Name == QString("Microsoft Office 365");
    });
  return Ivra::UI::App(argc, argv).Run(std::move(handler));
}
