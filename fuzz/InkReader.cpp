/*
 * Reads the input as ink, draws the strokes, and checks that as many come back after writing.
 */
#include "Ivra.Ink/Drawing/RasterizeInk.h"
#include "Ivra.Ink/Format/InkFormat.h"

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  using namespace Ivra::Ink;
  std::vector<InkStroke> strokes;
  try {
    strokes = ReadInk(QByteArray(data, static_cast<qsizetype>(size)));
  } catch (const DamagedInkException& damage) {
    // Strokes saved from a damaged file must be as usable as others.
    strokes = damage.Readable;
  }
  RasterizeInk(strokes, {.Area = {0, 0, 32, 32}});
  if (ReadInk(WriteInk(strokes)).size() != strokes.size()) std::abort();
  return 0;
}
