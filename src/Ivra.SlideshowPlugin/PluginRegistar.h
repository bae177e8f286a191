#pragma once
#include "Ivra.Sdk/Plugins/IPluginRegistar.h"

namespace Ivra::SlideshowPlugin {

class PluginRegistar final : public Sdk::IPluginRegistar {
 public:
  void Register(Sdk::IPluginRegisterizer& plugins) override;
};

}  // namespace Ivra::SlideshowPlugin
