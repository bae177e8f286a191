#pragma once
#include "Ivra.Sdk/Activities/IActivitySession.h"

namespace Ivra::Core {
class MenuAction;
class MetadataContainer;
}  // namespace Ivra::Core

namespace Ivra::Sdk {

/// The way to the audience, for items, pages and plug-ins.
class IActivitiesService {
 public:
  virtual ~IActivitiesService() = default;

  /// A project is open.
  virtual bool IsEnabled() const = 0;
  /// Null while no project is open.
  virtual std::shared_ptr<IActivitySession> Session() const = 0;
  /// Where sessions are asked for; empty where no service is set.
  virtual QString NegotiateUri() const = 0;
  /// Of the activities; null before their plug-in has come.
  virtual std::shared_ptr<const Core::MetadataContainer> Settings() const = 0;
  /// What the activity plug-ins offer the presenter, in their order: new ones at every call.
  virtual std::vector<std::shared_ptr<Core::MenuAction>> GetOrCreateDashboardActions() = 0;
};

}  // namespace Ivra::Sdk
