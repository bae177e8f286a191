#include <malloc.h>

#include "Ivra.UI.SideloadedApp/Plugins.h"
#include "Ivra.UI/Setup/App.h"

int main(int argc, char** argv) {
  // Else nearly every thread gets a heap of its own, and keeps there the room that its largest picture took.
  mallopt(M_ARENA_MAX, 2);
  return Ivra::UI::App(argc, argv).Run(Ivra::UI::ProgramPlugins());
}
