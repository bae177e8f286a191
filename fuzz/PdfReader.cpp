// The reader of pages and links in a PDF.
#include <QTemporaryFile>

#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Support.h"

using namespace Ivra;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static QTemporaryFile file;  // The engine reads from a disk.
  if (!file.isOpen() && !file.open()) abort();
  file.resize(0);
  file.seek(0);
  file.write(Fuzz::BytesOf(data, size));
  file.flush();
  Fuzz::TryTo([] { DocumentConversionPlugin::ReadPdf(FilePath(file.fileName())); });
  return 0;
}
