// Draws a page as the engine does, for a program that is busy with another: FILE INDEX LONGER-SIDE MOST PICTURE
#include <unistd.h>
#include <QCoreApplication>

#include "Ivra.DocumentConversionPlugin/Engines/PdfEngines.h"

namespace Ivra::DocumentConversionPlugin {
extern "C" const IPdfDrawingEngine* const IvraEngine;
}

int main(int argc, char** argv) {
  const QCoreApplication program(argc, argv);
  const QStringList given = QCoreApplication::arguments();
  if (given.size() != 6) return EXIT_FAILURE;
  std::ignore = nice(10);  // Frames and touches come first.
  const QImage page =
      Ivra::DocumentConversionPlugin::IvraEngine->Draw(given[1], given[2].toInt(), given[3].toInt(), given[4].toInt());
  return page.save(given[5]) ? EXIT_SUCCESS : EXIT_FAILURE;
}
