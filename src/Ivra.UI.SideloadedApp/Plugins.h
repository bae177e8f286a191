#pragma once
#include "Ivra.ActivitiesPlugin/PluginRegistar.h"
#include "Ivra.BasePlugin/PluginRegistar.h"
#include "Ivra.CatalogPlugin/PluginRegistar.h"
#include "Ivra.CorePlugin/PluginRegistar.h"
#include "Ivra.DocumentConversionPlugin/PluginRegistar.h"
#include "Ivra.DynamicsCrmPlugin/PluginRegistar.h"
#include "Ivra.HelixPlugin3D/PluginRegistar.h"
#include "Ivra.MapiPlugin/PluginRegistar.h"
#include "Ivra.NdiPlugin/PluginRegistar.h"
#include "Ivra.Office365Plugin/PluginRegistar.h"
#include "Ivra.OutlookO365Plugin/PluginRegistar.h"
#include "Ivra.SharePointPlugin/PluginRegistar.h"
#include "Ivra.SlideshowPlugin/PluginRegistar.h"
#include "Ivra.UI/Items/PluginRegistar.h"
#include "Ivra.UI/Setup/SetupHandler.h"
#include "Ivra.WebVisualizerPlugin/PluginRegistar.h"

namespace Ivra::UI {

/// The program's plug-in libraries, one a line. Each also has a line in CMakeLists.txt. People see their import
/// sources, share targets and menu actions in this order.
inline SetupHandler ProgramPlugins() {
  return {
      .BackgroundPlugins = {PluginAssembly::Of<SharePointPlugin::PluginRegistar>("SharePoint")},
      .ShellPlugins = {PluginAssembly::Of<Office365Plugin::PluginRegistar>("Microsoft Office 365")},
      .OtherPlugins =
          {
              PluginAssembly::Of<UI::Items::PluginRegistar>("Built-in items"),
              PluginAssembly::Of<CorePlugin::PluginRegistar>("Core plugins"),
              PluginAssembly::Of<DocumentConversionPlugin::PluginRegistar>("Document conversion"),
              PluginAssembly::Of<SlideshowPlugin::PluginRegistar>("Slideshows"),
              PluginAssembly::Of<BasePlugin::PluginRegistar>("Base plugins"),
              PluginAssembly::Of<CatalogPlugin::PluginRegistar>("Catalogs"),
              PluginAssembly::Of<HelixPlugin3D::PluginRegistar>("3D scenes"),
              PluginAssembly::Of<DynamicsCrmPlugin::PluginRegistar>("Dynamics CRM"),
              PluginAssembly::Of<OutlookO365Plugin::PluginRegistar>("Outlook"),
              PluginAssembly::Of<MapiPlugin::PluginRegistar>("Mail program"),
              PluginAssembly::Of<WebVisualizerPlugin::PluginRegistar>("Web share"),
              PluginAssembly::Of<ActivitiesPlugin::PluginRegistar>("Activities"),
              PluginAssembly::Of<NdiPlugin::PluginRegistar>("NDI"),
          },
  };
}

}  // namespace Ivra::UI
