#include "Ivra.Platform/Engines.h"

#include <dlfcn.h>
#include <atomic>
#include <stdexcept>
#include <string>

#include "Ivra.Platform/ApplicationPackage.h"

namespace Ivra::Platform {
namespace {

std::atomic<void (*)()> onReplacedEngine([] {});

}  // namespace

void SetReplacedEngineHandler(void (*handler)()) { onReplacedEngine = handler; }

// Not by `QLibrary`: only a call from the program itself searches the program's run path.
const void* LoadEngine(const char* name) {
  void* const module = dlopen(("libIvra" + std::string(name) + ".so").c_str(), RTLD_LAZY);
  const void* const version = module ? dlsym(module, "IvraEngineVersion") : nullptr;
  void* const engine = version ? dlsym(module, "IvraEngine") : nullptr;
  if (!engine) throw std::runtime_error(dlerror());
  if (ApplicationPackage::Current().Version.AsString() == static_cast<const char*>(version))
    return *static_cast<const void**>(engine);
  onReplacedEngine.load()();
  throw std::runtime_error(std::string(name) + " is of another version: " + static_cast<const char*>(version));
}

}  // namespace Ivra::Platform
