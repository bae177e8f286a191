#pragma once
#include <stop_token>
#include <utility>

namespace Ivra::Framework {

/// For work that may be started again while it runs: each start stops its predecessor, and so does the owner's end.
/// A run checks its token after each await and, once stopped, touches nothing more. It checks also where the awaited
/// function has just done so: whoever awaits goes on in a later turn of the event loop, and may be stopped in between.
class LatestRun {
 public:
  LatestRun() = default;
  LatestRun(const LatestRun&) = delete;
  ~LatestRun() { Stop(); }

  [[nodiscard]] std::stop_token Restart() {
    std::stop_source previous = std::exchange(_source, std::stop_source());
    std::stop_token token = _source.get_token();
    previous.request_stop();
    return token;
  }

  void Stop() { _source.request_stop(); }

 private:
  std::stop_source _source{std::nostopstate};
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::LatestRun;
}
