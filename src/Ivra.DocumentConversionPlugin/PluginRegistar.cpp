#include "Ivra.DocumentConversionPlugin/PluginRegistar.h"

#include "Ivra.DocumentConversionPlugin/Export/SlideshowExporter.h"
#include "Ivra.DocumentConversionPlugin/Import/SlideshowImporter.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::DocumentConversionPlugin {

void ConversionPlugin::Initialize(Info& info) {
  info.RegisterImporter<Sdk::ISlideshowFileImporter, SlideshowImporter>();
  info.RegisterExporter<ISlideshowFileExporter, SlideshowExporter>();
  info.RegisterExporter<IPdfExporter, SlideshowExporter>();
}

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  Res::AddAssembly("Ivra.DocumentConversionPlugin");
  plugins.Register<ConversionPlugin>();
}

}  // namespace Ivra::DocumentConversionPlugin
