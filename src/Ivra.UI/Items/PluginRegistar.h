#pragma once
#include "Ivra.Sdk/Plugins/IPluginRegistar.h"

namespace Ivra::UI::Items {

/// The kinds that come with the board. Their texts are in the application's own table.
class PluginRegistar final : public Sdk::IPluginRegistar {
 public:
  void Register(Sdk::IPluginRegisterizer& plugins) override;
};

}  // namespace Ivra::UI::Items
