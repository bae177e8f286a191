#pragma once
#include <array>

#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::UI::Items {

struct BlanksheetStyle {
  const char* Id;
  /// The id of the item whose instances are the sheets of this format.
  const char* ExtensionId;
  const char* Preview;
  double AspectRatio;
  const char* Icon;
};

class BlanksheetExtension : public Sdk::IItemExtension, public Sdk::IPluginItemExtension {
 public:
  void Setup(Core::Item& item) override;
  QString ExtensionIcon() const override { return Style().Icon; }

  /// By the item's id; landscape for any other, also for the portrait sheets of old projects.
  virtual const BlanksheetStyle& Style() const;

 protected:
  /// All of `Setup` but the name.
  void SetUpSheet(Core::Item& item) const;
};

/// A white page to write, type and tape things on.
class BlanksheetPlugin : public Sdk::IItemExtensionPlugin, public Sdk::IExportableItemPlugin {
 public:
  static constexpr auto Id = "Ivra.UI.Items.Blanksheet.BlanksheetPlugin";

  static constexpr BlanksheetStyle Horizontal{"H_3_2", "Ivra.UI.Items.Blanksheet.HorizontalBlanksheetPlugin",
                                              "qrc:/Ivra/UI/Assets/img/blanksheet3_2_icon.svg", 3.0 / 2,
                                              "M2 5H22V19H2Z M4 7V17H20V7Z"};
  static constexpr BlanksheetStyle Vertical{"V_2_3", "Ivra.UI.Items.Blanksheet.VerticalBlanksheetPlugin",
                                            "qrc:/Ivra/UI/Assets/img/blanksheet2_3_icon.svg", 2.0 / 3,
                                            "M5 2H19V22H5Z M7 4V20H17V4Z"};
  static constexpr std::array Styles{Horizontal, Vertical};

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  QString GetInstanceExportExtension(const IItemInstance&) const override { return ".jpg"; }
  double GetInstanceAspectRatio(const InstancePage& page) const override;
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;

 protected:
  static constexpr auto View = "qrc:/Ivra/UI/Items/Blanksheet/BlanksheetView.qml";
};

}  // namespace Ivra::UI::Items
