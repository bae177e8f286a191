#pragma once
#include <QString>

namespace Ivra::Platform {

/// Plain texts; either may be empty.
struct DesktopNotification {
  QString Title;
  QString Text;

  bool IsEmpty() const { return Title.isEmpty() && Text.isEmpty(); }
  bool operator==(const DesktopNotification&) const = default;
};

class IDesktopNotifications {
 public:
  virtual ~IDesktopNotifications() = default;
  virtual void Show(const DesktopNotification& notification) = 0;
};

/// Over the session's D-Bus. A desktop without that service shows nothing.
class DesktopNotifications final : public IDesktopNotifications {
 public:
  void Show(const DesktopNotification& notification) override;
};

}  // namespace Ivra::Platform
