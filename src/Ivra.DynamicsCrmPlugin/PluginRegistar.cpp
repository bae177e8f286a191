#include "Ivra.DynamicsCrmPlugin/PluginRegistar.h"

#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormPlugin.h"
#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmSearchPlugin.h"
#include "Ivra.DynamicsCrmPlugin/Export/DynamicsCrmExportTarget.h"
#include "Ivra.DynamicsCrmPlugin/Service/DynamicsCrmHelper.h"

namespace Ivra::DynamicsCrmPlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  Ioc::RegisterDefault<DynamicsCrmHelper>();
  plugins.Register<CrmContactFormPlugin>();
  plugins.Register<CrmSearchPlugin>();
  plugins.Register<DynamicsCrmExportTarget>();
}

}  // namespace Ivra::DynamicsCrmPlugin
