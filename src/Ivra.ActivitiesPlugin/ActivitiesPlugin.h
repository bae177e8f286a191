#pragma once
#include "Ivra.Sdk/Activities/ICoreActivitiesService.h"

namespace Ivra::ActivitiesPlugin {

/// Puts the boards of the activities on the dashboard, and owns their settings, the section "activities": "serviceUrl"
/// names the audience service.
class ActivitiesPlugin final : public Sdk::IActivityPlugin {
 public:
  static constexpr auto Id = "Ivra.ActivitiesPlugin.ActivitiesPlugin";

  void Initialize(Info& info) override;
  std::shared_ptr<const Core::MetadataContainer> Settings() const override { return _settings; }
  std::vector<std::shared_ptr<Core::MenuAction>> CreateDashboardActions() override;

 private:
  std::shared_ptr<const Core::MetadataContainer> _settings;
};

}  // namespace Ivra::ActivitiesPlugin
