/*
 * Declares the cork board kind and the two looks that a board can have. An instance's data holds
 * the id of its look, GetStyle turns that into one of the constant styles, and the view-model
 * takes the background and the button chrome from there.
 */
#pragma once
#include <array>

#include "Ivra.Sdk/Items/ItemExtensionInfo.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::UI::Items {

struct CorkBoardStyle {
  /// Holds the `Id` in an instance's data.
  static constexpr auto Key = "Corkboard.Style";

  // Compared with what projects have stored: with another id for Modern, boards saved under the
  // present one would turn into Old.
  const char* Id;
  const char* Background;
  const char* Preview;
  bool LightButtonChrome;
};

class CorkBoardExtension final : public Sdk::IItemExtension, public Sdk::IPluginItemExtension {
 public:
  void Setup(Core::Item& item) override;
};

/// A board to which other items are pinned.
class CorkBoardPlugin final : public Sdk::IItemExtensionPlugin {
 public:
  static constexpr auto Id = "Ivra.UI.Items.CorkBoard.CorkBoardPlugin";

  static constexpr CorkBoardStyle Old{"Old", "qrc:/Ivra/UI/Assets/img/Corkboard.svg",
                                      "qrc:/Ivra/UI/Assets/img/Corkboard_icon.svg", false};
  static constexpr CorkBoardStyle Modern{"Modern", "qrc:/Ivra/UI/Assets/img/Modernboard.svg",
                                         "qrc:/Ivra/UI/Assets/img/Modernboard_icon.svg", true};
  // These are copies of the two constants, so compare styles by Id and not by address.
  static constexpr std::array Styles{Old, Modern};

  static const CorkBoardStyle& GetStyle(const IWorkspaceItemInstance& instance);

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::UI::Items
