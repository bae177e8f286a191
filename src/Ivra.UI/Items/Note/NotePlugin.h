#pragma once
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::UI::Items {

struct NamedColor {
  /// As it is stored: "#FDD924".
  QString Color;
  /// In the user's language.
  QString Name;
};

/// All notes are instances of one item, and differ in their data.
class NoteExtension final : public Sdk::IItemExtension, public Sdk::IPluginItemExtension {
 public:
  static constexpr auto ColorKey = Core::ItemDataKeys::NoteColor;
  static constexpr auto Icon = "M4 4H20V14L14 20H4Z M6 6V18H12V12H18V6Z";

  static std::vector<NamedColor> Colors();

  void Setup(Core::Item& item) override;
};

/// A coloured square to write and type on, which sticks to other items.
class NotePlugin final : public Sdk::IItemExtensionPlugin, public Sdk::IExportableItemPlugin {
 public:
  static constexpr auto Id = "Ivra.UI.Items.Note.NotePlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  QString GetInstanceExportExtension(const IItemInstance&) const override { return "png"; }
  int PictureSize() const override { return 600; }
  double GetInstanceAspectRatio(const InstancePage&) const override { return 1; }
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
};

}  // namespace Ivra::UI::Items
