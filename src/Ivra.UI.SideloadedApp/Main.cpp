#include "Ivra.UI.SideloadedApp/Plugins.h"
#include "Ivra.UI/Setup/App.h"

int main(int argc, char** argv) { return Ivra::UI::App(argc, argv).Run(Ivra::UI::ProgramPlugins()); }
