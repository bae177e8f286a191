// The reader of panorama tours, and their writer: what it writes has to read back as the same tour.
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.HelixPlugin3D/Panoramas/Krpanos/KrpanoSerializer.h"

using namespace Ivra;
using namespace Ivra::HelixPlugin3D;

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  std::optional<Krpanos::Krpano> tour;
  try {
    tour = KrpanoSerializer::Deserialize(QString::fromUtf8(data, static_cast<qsizetype>(size)));
  } catch (const InvalidDataException&) {
  }
  if (!tour) return 0;
  const QString written = KrpanoSerializer::Serialize(*tour);
  const auto again = KrpanoSerializer::Deserialize(written);
  if (!again || KrpanoSerializer::Serialize(*again) != written) qFatal("The tour has changed.");
  return 0;
}
