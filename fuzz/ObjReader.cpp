// The reader of OBJ files, and that of their material libraries.
#include "Ivra.HelixPlugin3D/Obj3D/Readers/ReadObj.h"

#include "ModelCheck.h"

using namespace Ivra::HelixPlugin3D;

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  TryRead(data, size, [](QIODevice& device) {
    for (const ObjFile::Part& part : ReadObj(device).Parts) Check(*part.Geometry);
  });
  TryRead(data, size, [](QIODevice& device) { ReadMtl(device); });
  return 0;
}
