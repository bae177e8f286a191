#pragma once

namespace Ivra::ActivitiesPlugin {

/// Marks the items of activities: nobody votes on them.
class IActivityExtension {
 public:
  virtual ~IActivityExtension() = default;
};

}  // namespace Ivra::ActivitiesPlugin
