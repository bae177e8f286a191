#pragma once
#include "Ivra.ActivitiesPlugin/Common/IActivityExtension.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::ActivitiesPlugin {

class NotesActivityExtension final : public Sdk::IItemExtension,
                                     public Sdk::IPluginItemExtension,
                                     public IActivityExtension {
 public:
  void Setup(Core::Item& item) override;
};

/// A wall that gathers the audience's notes. It leaves as a spreadsheet.
class NotesActivityPlugin final : public Sdk::IItemExtensionPlugin, public Sdk::IExportableItemPlugin {
 public:
  static constexpr auto Id = "Ivra.ActivitiesPlugin.Items.Notes.NotesActivityPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  QString GetInstanceExportExtension(const IItemInstance&) const override { return ".xlsx"; }
  double GetInstanceAspectRatio(const InstancePage&) const override { return 1.5; }
  /// Writes the stored notes: the wall may be closed, or from an earlier session.
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
};

}  // namespace Ivra::ActivitiesPlugin
