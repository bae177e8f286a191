#pragma once
#include <exception>

#include "Ivra.Framework/Services/Analytics/UIAction.h"

namespace Ivra::Framework {

/// Where analytics events and crash reports go. Its callers have checked the user's consent. Never makes them wait.
class IAnalyticsClient {
 public:
  virtual ~IAnalyticsClient() = default;

  virtual void TrackEvent(const QString& name, const UIProperties& properties) = 0;
  virtual void TrackError(const std::exception_ptr& failure) = 0;
};

}  // namespace Ivra::Framework
