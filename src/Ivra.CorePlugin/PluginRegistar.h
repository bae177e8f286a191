#pragma once
#include "Ivra.Sdk/Plugins/IPluginRegistar.h"

namespace Ivra::CorePlugin {

/// The kinds that make a tree of a universe's folders. Without them, no plain folder is entered.
class PluginRegistar final : public Sdk::IPluginRegistar {
 public:
  void Register(Sdk::IPluginRegisterizer& plugins) override;
};

}  // namespace Ivra::CorePlugin
