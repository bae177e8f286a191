#include "Ivra.DocumentConversionPlugin/Settings/PdfConfig.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfiumRenderer.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Settings/ISettings.h"

namespace Ivra::DocumentConversionPlugin {

PdfConfig PdfConfig::Current() {
  const auto settings = TryResolve<ISettings>();
  return settings ? settings->RequestPluginSettingsSection("syncfusion")->GetValue<PdfConfig>("Pdf") : PdfConfig();
}

bool PdfConfig::UsesPdfium() const { return Renderer == PdfRenderer::Pdfium && PdfiumRenderer::IsInstalled(); }

}  // namespace Ivra::DocumentConversionPlugin
