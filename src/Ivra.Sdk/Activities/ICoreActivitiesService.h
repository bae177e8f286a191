#pragma once
#include "Ivra.Sdk/Plugins/PluginInfo.h"

namespace Ivra::Core {
class MenuAction;
class MetadataContainer;
}  // namespace Ivra::Core

namespace Ivra::Sdk {

class IProject;

/// A plug-in that offers the audience something to take part in.
class IActivityPlugin {
 public:
  using Info = PluginInfoOf<IActivityPlugin>;

  virtual ~IActivityPlugin() = default;
  virtual void Initialize(Info&) {}
  virtual std::shared_ptr<const Core::MetadataContainer> Settings() const = 0;
  /// For the presenter's dashboard; new ones at every call.
  virtual std::vector<std::shared_ptr<Core::MenuAction>> CreateDashboardActions() = 0;
};

/// Runs the session with the audience while a project is open.
class ICoreActivitiesService {
 public:
  virtual ~ICoreActivitiesService() = default;

  virtual void RegisterPlugin(std::shared_ptr<IActivityPlugin> plugin) = 0;
  /// A session that is there goes on: the project was only opened anew.
  virtual void OnProjectEntered(const std::shared_ptr<IProject>& project) = 0;
  /// Ends the session. Also called, with null, where no project was open.
  virtual void OnProjectClosing(const std::shared_ptr<IProject>& project) = 0;
};

}  // namespace Ivra::Sdk
