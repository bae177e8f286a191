#pragma once
#include "Ivra.Sdk/Plugins/IPluginRegistar.h"

namespace Ivra::Office365Plugin {

/// The drives of Microsoft 365: the user's own, the libraries of sites, and the channels of teams.
class PluginRegistar final : public Sdk::IPluginRegistar {
 public:
  void Register(Sdk::IPluginRegisterizer& plugins) override;
};

}  // namespace Ivra::Office365Plugin
