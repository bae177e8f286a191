#pragma once
#include <chrono>
#include <memory>

namespace Ivra::Platform {

/// The desktop's: it turns the screen off, or locks it, once nobody has touched anything for a while.
class ScreenSaver {
 public:
  /// It stays suspended for that long after the last holder, as the next film may begin at once.
  explicit ScreenSaver(std::chrono::milliseconds patience = std::chrono::seconds(5)) : _patience(patience) {}
  virtual ~ScreenSaver() = default;

  /// The screen stays on while anybody holds one of these, and at most as long as this process lives.
  virtual std::shared_ptr<const void> Suspend();

 private:
  const std::chrono::milliseconds _patience;
  std::weak_ptr<const void> _suspension;
};

}  // namespace Ivra::Platform
