#pragma once
#include "Ivra.Sdk/Plugins/IPluginRegistar.h"

namespace Ivra::BasePlugin {

/// The kinds of content that every installation has. Each is a folder of this library, and one line of `Register`.
class PluginRegistar final : public Sdk::IPluginRegistar {
 public:
  void Register(Sdk::IPluginRegisterizer& plugins) override;
};

}  // namespace Ivra::BasePlugin
