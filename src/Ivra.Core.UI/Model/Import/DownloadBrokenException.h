#pragma once
#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Core::UI {

/// The network or the server has broken a download off. It may work in a while.
class DownloadBrokenException final : public Exception {
 public:
  using Exception::Exception;
};

}  // namespace Ivra::Core::UI
