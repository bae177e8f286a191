#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Environment.h"
#include "Ivra.Platform/NetworkStatus.h"
#include "Ivra.Sdk/Services/IPlatformService.h"

namespace Ivra::Core::UI {

class PlatformService final : public IPlatformService, public std::enable_shared_from_this<PlatformService> {
 public:
  using FindUser = std::function<std::optional<Platform::Environment::User>()>;

  /// Learns who the user is, on the pool. Never fails.
  Task<> InitializeAsync(FindUser findUser = Platform::Environment::FindCurrentUser);

  QString WindowsCurrentUserMachineName() const override { return _user.Id; }
  QString WindowsCurrentUserEmail() const override { return _email; }
  bool IsInternetAvailable() override { return network().IsInternet(); }
  const Event<>& NetworkChanged() override;
  bool IsSharedMode() const override { return Platform::Environment::IsSharedComputer(); }
  QString ModelName() const override { return Platform::Environment::DeviceModel(); }
  QString FriendlyDeviceName() const override { return Platform::Environment::DeviceName(); }
  QString DeviceId() const override { return Platform::Environment::DeviceId(); }
  QString ShortDeviceId() const override { return Platform::Environment::ShortDeviceId(); }
  bool IsTouchEnabled() const override { return Platform::Environment::IsTouchPresent(); }

  QString Key() const override { return Sdk::DataProviderKeys::Device; }
  QVariant FindValue(const QString& name, QMetaType wanted) const override;
  std::optional<UserInfo> CurrentUser() const override;

 private:
  /// Made at the first question, so that the start does not wait for the desktop's network manager.
  Platform::INetworkStatus& network();

  UserInfo _user;
  QString _email;
  std::shared_ptr<Platform::INetworkStatus> _network;
  Event<> _networkChanged;
  QObject _listener;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::PlatformService;
}
