// The reader of the hotspots and text boxes in a PowerPoint file.
#include "Ivra.DocumentConversionPlugin/PowerPoint/PowerPointReader.h"

#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Support.h"

using namespace Ivra;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  Fuzz::TryTo([&] {
    const auto file = Framework::MemoryStream(Fuzz::Pack(Fuzz::BytesOf(data, size))).Blocking();
    DocumentConversionPlugin::ReadPowerPoint(file);
  });
  return 0;
}
