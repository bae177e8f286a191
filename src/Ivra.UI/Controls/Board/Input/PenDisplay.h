#pragma once
#include <QEventPoint>
#include <optional>

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Platform/Devices/IHidWatcher.h"

// Some displays report their pen as a touch, and tell it from a finger by the width that they give the contact.
namespace Ivra::UI {

/// What a pen display says of a contact. It holds from the press to the release.
struct RErorPointerPoint {
  /// The contact's width: 2 for the pen's tip, 8 for a finger, 4 and 50 for what wipes. -1 says nothing.
  int UsageValue = -1;

  bool IsPen() const { return UsageValue != 8 && UsageValue != -1; }
  bool IsEraser() const { return IsPen() && UsageValue != 2; }
};

/// Knows whether such a display is attached.
class SamsungFlipWatcher {
 public:
  using Dependencies = Needs<Platform::IHidWatcher>;

  explicit SamsungFlipWatcher(std::shared_ptr<Platform::IHidWatcher> devices);
  SamsungFlipWatcher(const SamsungFlipWatcher&) = delete;
  ~SamsungFlipWatcher() { _devices->Watch({}); }

  /// That model's pressure is of no use.
  bool IsSamsungFlip2() const { return _version == 2; }
  /// Says nothing while no display is attached.
  RErorPointerPoint GetRErorPointerPoint(const QEventPoint& touch) const;

 private:
  void onReported(const Platform::HidInterface& device, bool isEnabled);

  std::shared_ptr<Platform::IHidWatcher> _devices;
  std::optional<int> _version;  // Of the model that was reported last.
};

}  // namespace Ivra::UI
