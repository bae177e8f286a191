#pragma once
#include "Ivra.Sdk/Plugins/PluginInfo.h"
#include "Ivra.Sdk/Project/IProjectService.h"

namespace Ivra::Sdk {

class IProjectServicePlugin;

struct ProjectServicePluginInfo : PluginInfoOf<IProjectServicePlugin> {
  std::function<std::shared_ptr<IProjectService>()> CreateService;

  template <std::derived_from<IProjectService> Service>
  void RegisterService() {
    CreateService = [] { return MakeShared<Service>(); };
  }
};

/// Names a service of which every project that is opened gets one.
class IProjectServicePlugin {
 public:
  using Info = ProjectServicePluginInfo;

  virtual ~IProjectServicePlugin() = default;
  virtual void Initialize(Info& info) = 0;
};

}  // namespace Ivra::Sdk
