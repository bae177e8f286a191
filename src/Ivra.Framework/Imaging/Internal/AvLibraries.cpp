#include "Ivra.Framework/Imaging/Internal/AvLibraries.h"

#include <dlfcn.h>

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"MediaProbe"};

std::optional<AvLibraries> load() {
  void* const format = dlopen("libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR), RTLD_LAZY);
  void* const scale = dlopen("libswscale.so." AV_STRINGIFY(LIBSWSCALE_VERSION_MAJOR), RTLD_LAZY);
  bool isWhole = format && scale;
  const auto resolve = [&]<class Function>(Function& function, const char* name) {
    if (isWhole)
      function = reinterpret_cast<Function>(dlsym(QByteArrayView(name).startsWith("sws") ? scale : format, name));
    isWhole = function != nullptr;
  };
  AvLibraries av;
#define IVRA_AV_RESOLVE(name) resolve(av.name, #name);
  IVRA_AV_FUNCTIONS(IVRA_AV_RESOLVE)
#undef IVRA_AV_RESOLVE
  if (!isWhole) {
    logger.Warn("libavformat or libswscale is missing: videos and sounds have no thumbnails and no durations.");
    return std::nullopt;
  }
  av.av_log_set_level(AV_LOG_QUIET);
  return av;
}

}  // namespace

const AvLibraries* AvLibraries::Get() {
  static const std::optional<AvLibraries> libraries = load();
  return libraries ? &*libraries : nullptr;
}

}  // namespace Ivra::Framework
