#pragma once
#include "Ivra.ActivitiesPlugin/Common/IActivityExtension.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::ActivitiesPlugin {

class NotesActivitySheetExtension final : public Sdk::IItemExtension,
                                          public Sdk::IPluginItemExtension,
                                          public IActivityExtension {
 public:
  void Setup(Core::Item& item) override;
};

/// The page on which one person's notes lie.
class NotesActivitySheetPlugin final : public Sdk::IItemExtensionPlugin, public Sdk::IExportableItemPlugin {
 public:
  static constexpr auto Id = "Ivra.ActivitiesPlugin.Items.Notes.Sheet.NotesActivitySheetPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  QString GetInstanceExportExtension(const IItemInstance&) const override { return ".jpg"; }
  double GetInstanceAspectRatio(const InstancePage&) const override { return 1.5; }
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
};

}  // namespace Ivra::ActivitiesPlugin
