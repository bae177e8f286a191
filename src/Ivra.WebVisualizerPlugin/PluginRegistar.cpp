#include "Ivra.WebVisualizerPlugin/PluginRegistar.h"

#include "Ivra.WebVisualizerPlugin/WebVisualizerExportTarget.h"

namespace Ivra::WebVisualizerPlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) { plugins.Register<WebVisualizerExportTarget>(); }

}  // namespace Ivra::WebVisualizerPlugin
