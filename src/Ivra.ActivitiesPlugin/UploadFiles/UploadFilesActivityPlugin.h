#pragma once
#include "Ivra.ActivitiesPlugin/Common/IActivityExtension.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::ActivitiesPlugin {

class UploadFilesActivityExtension final : public Sdk::IItemExtension,
                                           public Sdk::IPluginItemExtension,
                                           public IActivityExtension {
 public:
  void Setup(Core::Item& item) override;
};

/// A board that receives the audience's files.
class UploadFilesActivityPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.ActivitiesPlugin.Items.UploadFiles.UploadFilesActivityPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::ActivitiesPlugin
