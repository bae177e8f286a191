#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Sdk/Activities/ICoreActivitiesService.h"

namespace Ivra::Testing {

/// For programs without the activities' own plug-in: its settings name the stand-in for the service.
class AudiencePlugin final : public Sdk::IActivityPlugin {
 public:
  explicit AudiencePlugin(const QUrl& service)
      : _settings(std::make_shared<MetadataContainer>(JsonObject{{"serviceUrl", service.toString()}})) {}

  std::shared_ptr<const MetadataContainer> Settings() const override { return _settings; }
  std::vector<std::shared_ptr<Core::MenuAction>> CreateDashboardActions() override { return {}; }

 private:
  std::shared_ptr<const MetadataContainer> _settings;
};

}  // namespace Ivra::Testing
