// The reader of 3DS files.
#include "Ivra.HelixPlugin3D/Obj3D/Readers/ReadStudio.h"

#include "ModelCheck.h"

using namespace Ivra::HelixPlugin3D;

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  // Every part that ReadStudio returns must have a geometry, because it is dereferenced for the
  // check.
  TryRead(data, size, [](QIODevice& device) {
    for (const Object3D& part : ReadStudio(device)) Check(*part.Geometry);
  });
  return 0;
}
