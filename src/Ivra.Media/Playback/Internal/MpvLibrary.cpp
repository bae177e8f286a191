#include "Ivra.Media/Playback/Internal/MpvLibrary.h"

#include <QLibrary>

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Media {

const MpvLibrary& MpvLibrary::Get() {
  static const MpvLibrary loaded = [] {
    QLibrary library("mpv", MPV_CLIENT_API_VERSION >> 16);
    const auto resolve = [&]<class Function>(Function& function, const char* name) {
      function = reinterpret_cast<Function>(library.resolve(name));
      if (!function) throw NotSupportedException(library.errorString());
    };
    MpvLibrary mpv;
#define IVRA_MPV_RESOLVE(name) resolve(mpv.name, #name);
    IVRA_MPV_FUNCTIONS(IVRA_MPV_RESOLVE)
#undef IVRA_MPV_RESOLVE
    return mpv;
  }();
  return loaded;
}

}  // namespace Ivra::Media
