#pragma once
#include "Ivra.Sdk/Plugins/IPluginRegistar.h"
#include "Ivra.Sdk/Plugins/ISlideshowIOPlugin.h"

namespace Ivra::DocumentConversionPlugin {

/// Brings the importer of documents and all exporters of PDF, one a line.
class ConversionPlugin final : public Sdk::ISlideshowIOPlugin {
 public:
  static constexpr auto Id = "Ivra.DocumentConversionPlugin.ConversionPlugin";

  void Initialize(Info& info) override;
};

class PluginRegistar final : public Sdk::IPluginRegistar {
 public:
  void Register(Sdk::IPluginRegisterizer& plugins) override;
};

}  // namespace Ivra::DocumentConversionPlugin
