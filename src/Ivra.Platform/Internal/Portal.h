#pragma once
#include <QDBusMessage>

/// The desktop portal: one service for all desktops.
namespace Ivra::Platform::Internal {

constexpr auto PortalService = "org.freedesktop.portal.Desktop";

/// A request to the portal, which names it by our name on the bus and by the token. So it is known before the portal
/// has answered.
struct PortalRequest {
  PortalRequest();

  /// The call of that method, still without its arguments. One of them takes the token, as "handle_token".
  static QDBusMessage Call(const QString& interface, const QString& method);

  const QString Token;
  const QString Path;
};

}  // namespace Ivra::Platform::Internal
