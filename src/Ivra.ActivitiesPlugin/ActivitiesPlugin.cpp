#include "Ivra.ActivitiesPlugin/ActivitiesPlugin.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Settings/ISettings.h"

namespace Ivra::ActivitiesPlugin {

void ActivitiesPlugin::Initialize(Info&) {
  _settings = Resolve<ISettings>()->RequestPluginSettingsSection("activities");
}

}  // namespace Ivra::ActivitiesPlugin
