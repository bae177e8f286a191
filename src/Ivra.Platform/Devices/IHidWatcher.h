#pragma once
#include <QtGlobal>
#include <functional>

namespace Ivra::Platform {

/// One thing that a human-interface device offers, such as its touch screen.
struct HidInterface {
  quint16 UsagePage = 0;
  quint16 UsageId = 0;
  quint16 VendorId = 0;
  quint16 ProductId = 0;

  bool operator==(const HidInterface&) const = default;
};

class IHidWatcher {
 public:
  using Listener = std::function<void(const HidInterface&, bool isEnabled)>;

  virtual ~IHidWatcher() = default;

  /// Reports those that are there before it returns, then each that comes or goes, on the home thread.
  /// There is one listener; an empty one ends the watch.
  virtual void Watch(Listener listener) = 0;
};

}  // namespace Ivra::Platform
