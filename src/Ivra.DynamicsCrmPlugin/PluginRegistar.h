#pragma once
#include "Ivra.Sdk/Plugins/IPluginRegistar.h"

namespace Ivra::DynamicsCrmPlugin {

/// Finds customers in Dynamics CRM, and writes there what came of a meeting.
class PluginRegistar final : public Sdk::IPluginRegistar {
 public:
  void Register(Sdk::IPluginRegisterizer& plugins) override;
};

}  // namespace Ivra::DynamicsCrmPlugin
