#include "Ivra.Platform/Engines.h"

#include <dlfcn.h>
#include <stdexcept>
#include <string>

namespace Ivra::Platform {

// Not by `QLibrary`: only a call from the program itself searches the program's run path.
const void* LoadEngine(const char* name) {
  void* const module = dlopen(("libIvra" + std::string(name) + ".so").c_str(), RTLD_LAZY);
  void* const engine = module ? dlsym(module, "IvraEngine") : nullptr;
  if (!engine) throw std::runtime_error(dlerror());
  return *static_cast<const void**>(engine);
}

}  // namespace Ivra::Platform
