#pragma once
#include "Ivra.Sdk/Plugins/IPluginRegistar.h"

namespace Ivra::NdiPlugin {

/// Live video that other machines send over the network.
class PluginRegistar final : public Sdk::IPluginRegistar {
 public:
  void Register(Sdk::IPluginRegisterizer& plugins) override;
};

}  // namespace Ivra::NdiPlugin
