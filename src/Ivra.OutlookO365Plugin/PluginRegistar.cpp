#include "Ivra.OutlookO365Plugin/PluginRegistar.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.OutlookO365Plugin/Mail/MailService.h"
#include "Ivra.OutlookO365Plugin/OutlookO365ExportTarget.h"

namespace Ivra::OutlookO365Plugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  Ioc::RegisterDefault<MailService>();
  plugins.Register<OutlookO365ExportTarget>();
}

}  // namespace Ivra::OutlookO365Plugin
