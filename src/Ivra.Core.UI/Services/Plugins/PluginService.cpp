#include "Ivra.Core.UI/Services/Plugins/PluginService.h"

#include "Ivra.Core.UI/Services/Plugins/ItemActionsService.h"
#include "Ivra.Core.UI/Services/ProjectService.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Sdk/Activities/ICoreActivitiesService.h"
#include "Ivra.Sdk/Export/IExportService.h"
#include "Ivra.Sdk/Import/IImportService.h"
#include "Ivra.Sdk/Items/UniverseSelectorExtensionInfo.h"
#include "Ivra.Sdk/Plugins/ISlideshowIOPlugin.h"
#include "Ivra.Sdk/Services/IExternalAppService.h"

namespace Ivra::Core::UI {
namespace {

using namespace Sdk;
using Commit = std::function<void(const std::shared_ptr<const PluginInfo>&)>;

constexpr Logger logger{"PluginService"};

template <class Sort>
std::pair<const std::type_index, Commit> owner(void (*take)(const std::shared_ptr<const typename Sort::Info>&)) {
  using Info = typename Sort::Info;
  return {typeid(Info), [take](const auto& info) { take(std::static_pointer_cast<const Info>(info)); }};
}

/// Who takes the plug-ins of each sort.
const Commit& commitOf(std::type_index sort) {
  static const std::map<std::type_index, Commit> owners{
      owner<IItemExtensionPlugin>([](auto& info) { Resolve<ResourceService>()->RegisterItemExtension(info); }),
      owner<IUniverseSelectorPlugin>(
          [](auto& info) { Resolve<ResourceService>()->RegisterUniverseSelectorInfo(info); }),
      owner<IItemActionPlugin>(
          [](auto& info) { Resolve<ItemActionsService>()->RegisterItemActionPlugin(info->Plugin); }),
      owner<IImportSourcePlugin>(
          [](auto& info) { Resolve<IImportService>()->AddImportSourceCollection(info->Plugin); }),
      owner<IExportTargetPlugin>([](auto& info) { Resolve<IExportService>()->AddExportTarget(info->Plugin); }),
      owner<IActivityPlugin>([](auto& info) { Resolve<ICoreActivitiesService>()->RegisterPlugin(info->Plugin); }),
      owner<IExternalServicePlugin>([](auto& info) {
        Resolve<IExternalAppService>()->RegisterExtension(info->Key.isEmpty() ? info->Name : info->Key,
                                                          info->Extension);
      }),
      owner<IProjectServicePlugin>([](auto& info) { Resolve<ProjectService>()->RegisterProjectService(info); }),
      owner<ICloudStoragePlugin>([](auto& info) {
        const auto updater = std::dynamic_pointer_cast<ICloudSourcesBackgroundCacheUpdater>(info->Plugin);
        Resolve<UniverseService>()->AddSourceProvider({info->Id, info->Name, info->Plugin, updater});
      }),
      owner<ISlideshowIOPlugin>([](auto&) {}),
  };
  return owners.at(sort);
}

}  // namespace

std::shared_ptr<QObject> PluginService::CreateSettingsView(const PluginInfo& plugin) {
  try {
    return plugin.SettingsPanel.CreateViewModel();
  } catch (const std::exception&) {
    logger.Error("Error while creating settings view for " + plugin.Name, std::current_exception());
    return nullptr;
  }
}

void PluginService::RegisterPlugins(const QString& name, const std::function<void(IPluginRegisterizer&)>& registrar) {
  logger.Info("Register plugins " + name);
  try {
    registrar(*this);
  } catch (const std::exception&) {
    logger.Error("Failed to register plugins " + name, std::current_exception());
  }
}

void PluginService::registerPlugin(const QString& id, std::type_index sort, const Describe& describe) {
  try {
    const std::shared_ptr<const PluginInfo> info = describe();
    _plugins.Add(info);
    commitOf(sort)(info);
  } catch (const std::exception&) {
    logger.Warn("Failed to register plugin " + id.section(u'.', -1), std::current_exception());
  }
}

}  // namespace Ivra::Core::UI
