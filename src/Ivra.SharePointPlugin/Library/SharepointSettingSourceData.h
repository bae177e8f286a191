#pragma once
#include "Ivra.CloudPlugins.Core/CloudStoragePluginBase.h"

namespace Ivra::SharePointPlugin {

/// A library, as the settings name it.
struct SharepointSettingSourceData : CloudSettingSourceDataBase {
  /// Nothing can be written there.
  SharepointSettingSourceData() { ReadOnly = true; }

  bool IsValid() const;

  JsonObject Settings;  ///< In place of those of the plug-in's section, for this library alone.

  static void Fields(auto& field, auto& self) {
    field("ConnectionInfo", self.ConnectionInfo);
    field("Name", self.Name);
    field("Category", self.Category);
    field("Description", self.Description);
    field("SetDefault", self.SetDefault);
    field("RelativeId", self.RelativeId);
    field("Settings", self.Settings);
  }
};

}  // namespace Ivra::SharePointPlugin
