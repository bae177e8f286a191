#pragma once
#include "Ivra.Sdk/Import/IImportService.h"

namespace Ivra::BasePlugin {

/// Offers each camera as a live item. Cameras are looked for from the first look at its list on.
class VideoDeviceSourceCollectionPlugin final : public Sdk::IImportSourcePlugin,
                                                public Sdk::IImportStreamableSourceCollection {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.VideoCapture.VideoDeviceSourceCollectionPlugin";

  QString TargetId() const override { return "VideoCapture"; }
  QString Icon() const override;
  QString Name() const override;
  const ObservableCollection<std::shared_ptr<Sdk::IImportSource>>& Sources() override;

 private:
  ObservableCollection<std::shared_ptr<Sdk::IImportSource>> _sources;
  Subscription _following;
};

}  // namespace Ivra::BasePlugin
