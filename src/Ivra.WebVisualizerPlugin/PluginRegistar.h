#pragma once
#include "Ivra.Sdk/Plugins/IPluginRegistar.h"

namespace Ivra::WebVisualizerPlugin {

/// Content leaves as a link: a service keeps it, and shows it in a browser.
class PluginRegistar final : public Sdk::IPluginRegistar {
 public:
  void Register(Sdk::IPluginRegisterizer& plugins) override;
};

}  // namespace Ivra::WebVisualizerPlugin
