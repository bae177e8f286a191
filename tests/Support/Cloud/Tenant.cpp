#include "Support/Cloud/Tenant.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Testing {

Tenant::Tenant() {
  Cloud.OrganizationName = "Contoso";
  Cloud.IsVouchedFor = [this](const QByteArray& token) { return Login.HasIssued(token); };
}

JsonObject Tenant::Settings() const {
  const JsonObject microsoft{{"authority", Login.Base()},
                             {"graph", QString(Cloud.Address()).remove("/v1.0")},
                             {"clientIds", JsonObject{{"graph", "our-id"}}}};
  return {{"kova", JsonObject{{"accounts", JsonObject{{"microsoft", microsoft}}}}}};
}

void Tenant::WriteSettings(JsonObject others) const {
  others.Merge(Settings());
  Disk::CreateFolder(ApplicationData::LocalCacheFolder());
  Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json", PrintJson(others));
}

void Tenant::Install() const {
  Ioc::Instance().RegisterInstance<Platform::INetworkStatus>(Network);
  Ioc::Instance().RegisterInstance<Platform::ISecretStore>(Keyring);
}

}  // namespace Ivra::Testing
