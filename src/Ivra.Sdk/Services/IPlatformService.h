#pragma once
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Sdk/Project/IDataProvider.h"

namespace Ivra::Sdk {

/// The machine, and who is logged in on it. As a provider, "windows", it knows "user.id", "user.fullname" and
/// "user.email". The user is unknown until the first page is shown.
class IPlatformService : public IDataProvider {
 public:
  /// Who is logged in, and where: "machine\login".
  virtual QString WindowsCurrentUserMachineName() const = 0;
  /// The user's login if it is a mail address, else empty.
  virtual QString WindowsCurrentUserEmail() const = 0;

  virtual bool IsInternetAvailable() = 0;
  virtual const Event<>& NetworkChanged() = 0;

  /// Whether others use this computer too.
  virtual bool IsSharedMode() const = 0;
  virtual QString ModelName() const = 0;
  virtual QString FriendlyDeviceName() const = 0;
  virtual QString DeviceId() const = 0;
  virtual QString ShortDeviceId() const = 0;
  virtual bool IsTouchEnabled() const = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IPlatformService;
}
