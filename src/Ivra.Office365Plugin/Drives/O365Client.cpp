#include "Ivra.Office365Plugin/Drives/O365Client.h"

#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointBearerAuthentication.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Platform/NetworkStatus.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::Office365Plugin {

O365Client::O365Client()
    : SharePointClientRestV2Base(Resolve<ISettings>()->Get(Settings::Accounts::Microsoft::Graph) + "/v1.0",
                                 std::make_shared<SharePointMsGraphAuthentication>(), "Office 365",
                                 Logger("O365Client"), Resolve<Platform::INetworkStatus>()) {}

}  // namespace Ivra::Office365Plugin
