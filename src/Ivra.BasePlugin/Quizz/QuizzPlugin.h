#pragma once
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::BasePlugin {

/// A folder "Trip.quiz": a quiz that people play on the board, and that leaves as a PDF with its answers.
/// docs/content/quizzes.md describes its file.
class QuizzPlugin final : public Sdk::IItemExtensionPlugin, public Sdk::IExportableItemPlugin {
 public:
  static constexpr auto Id = "Ivra.BasePlugin.Quizz.QuizzPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  QString GetInstanceExportExtension(const IItemInstance&) const override { return ".pdf"; }
  double GetInstanceAspectRatio(const InstancePage&) const override { return 1.294; }
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
};

}  // namespace Ivra::BasePlugin
