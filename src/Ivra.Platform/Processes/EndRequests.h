#pragma once
#include <functional>

namespace Ivra::Platform {

/// Hears when the system or a terminal asks the program to end: SIGTERM, SIGHUP and SIGINT. Who asks a second time
/// ends it at once. For one object at a time.
class EndRequests {
 public:
  /// `onAsked` is called from the event loop.
  explicit EndRequests(std::function<void()> onAsked);
  EndRequests(const EndRequests&) = delete;
  ~EndRequests();

 private:
  struct Listener;
  Listener* _listener;
};

}  // namespace Ivra::Platform
