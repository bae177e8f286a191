#pragma once
#include "Ivra.Framework/Services/Analytics/IAnalyticsClient.h"
#include "Ivra.UI/Services/Logging/RollingFile.h"

namespace Ivra::UI {

/// Keeps events and crash reports in the cache's folder "analytics": a file a day, a JSON object a line.
/// Nothing leaves the machine.
class LocalAnalyticsClient final : public Framework::IAnalyticsClient {
 public:
  LocalAnalyticsClient();

  void TrackEvent(const QString& name, const UIProperties& properties) override;
  void TrackError(const std::exception_ptr& failure) override;

 private:
  RollingFile _file;
};

}  // namespace Ivra::UI
