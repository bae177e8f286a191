#include "Ivra.Core.UI/Services/PlatformService.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Analytics/IvraAnalyticsData.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"IPlatformService"};

}  // namespace

Task<> PlatformService::InitializeAsync(FindUser findUser) {
  const auto self = shared_from_this();
  const auto user = co_await RunInBackground(std::move(findUser));  // It may ask a directory server.
  if (!user) co_return logger.Warn("Failed to obtain identity from file owner");

  _user.Id = _user.Fullname = user->Login.isEmpty() ? "undefined" : FriendlyDeviceName() + '\\' + user->Login;
  if (const auto analytics = TryResolve<Framework::IvraAnalyticsData>())
    analytics->Set("userName", _user.Id, Framework::AnalyticsPolicy::EnabledAnonymous);

  if (IsSharedMode()) co_return;
  if (!user->DisplayName.isEmpty()) _user.Fullname = user->DisplayName;
  if (Framework::IsValidEmail(user->Login)) _email = user->Login;
}

const Event<>& PlatformService::NetworkChanged() {
  network();
  return _networkChanged;
}

QVariant PlatformService::FindValue(const QString& name, QMetaType) const {
  const QString value =
      QHash<QString, QString>{{"user.id", _user.Id}, {"user.fullname", _user.Fullname}, {"user.email", _email}}.value(
          name.toLower());
  return value.isEmpty() ? QVariant() : value;
}

std::optional<UserInfo> PlatformService::CurrentUser() const {
  return _user.Id.isEmpty() ? std::nullopt : std::optional(_user);
}

Platform::INetworkStatus& PlatformService::network() {
  if (!_network) {
    _network = Resolve<Platform::INetworkStatus>();
    QObject::connect(_network.get(), &Platform::INetworkStatus::NetworkStatusChanged, &_listener,
                     [this] { Safe::Run([this] { _networkChanged.Raise(); }); });
  }
  return *_network;
}

}  // namespace Ivra::Core::UI
