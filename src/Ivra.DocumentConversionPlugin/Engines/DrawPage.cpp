// Draws a page as the engine does, for a program of that version that is busy with another:
//   VERSION FILE INDEX LONGER-SIDE MOST PICTURE
#include <unistd.h>
#include <QCoreApplication>

#include "Ivra.DocumentConversionPlugin/Engines/PdfEngines.h"

namespace Ivra::DocumentConversionPlugin {
extern "C" const IPdfDrawingEngine* const IvraEngine;
}
extern "C" const char IvraEngineVersion[];

int main(int argc, char** argv) {
  const QCoreApplication program(argc, argv);
  const QStringList given = QCoreApplication::arguments();
  if (given.size() != 7 || given[1] != IvraEngineVersion) return EXIT_FAILURE;
  std::ignore = nice(10);  // Frames and touches come first.
  const QImage page =
      Ivra::DocumentConversionPlugin::IvraEngine->Draw(given[2], given[3].toInt(), given[4].toInt(), given[5].toInt());
  return page.save(given[6]) ? EXIT_SUCCESS : EXIT_FAILURE;
}
