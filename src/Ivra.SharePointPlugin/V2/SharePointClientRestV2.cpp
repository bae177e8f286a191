#include "Ivra.SharePointPlugin/V2/SharePointClientRestV2.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Platform/NetworkStatus.h"

namespace Ivra::SharePointPlugin {

SharePointClientRestV2::SharePointClientRestV2(const QUrl& site,
                                               std::shared_ptr<SharePointAuthenticationBase> authenticator,
                                               const QString& label)
    : SharePointClientRestV2Base(QString::fromLatin1(site.toEncoded()) + "/_api/v2.0", std::move(authenticator), label,
                                 Logger("SharePointClientRestV2"), Resolve<Platform::INetworkStatus>()) {}

QString SharePointClientRestV2::DeltaCall(const QString& deltaToken) const {
  using Cloud::Core::MS::Escaped;
  const QString token = deltaToken.isEmpty() ? "null" : '\'' + Escaped(deltaToken).replace("%27", "%27%27") + '\'';
  return "/oneDrive.delta(token=" + token + ")?$expand=sharepointIds";
}

}  // namespace Ivra::SharePointPlugin
