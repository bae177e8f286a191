#pragma once
#include "Ivra.Framework/Core/Json/JsonConvert.h"

namespace Ivra::DocumentConversionPlugin {

enum class PdfRenderer { Native, Pdfium };
constexpr auto NamesOf(PdfRenderer) {
  return EnumNames<PdfRenderer>({{PdfRenderer::Native, "Native"}, {PdfRenderer::Pdfium, "Pdfium"}});
}

/// "Pdf" in the plug-in's section of the settings. Only a settings file changes it.
struct PdfConfig {
  PdfRenderer Renderer = PdfRenderer::Native;
  int Dpi = 300;

  /// As the settings are now.
  static PdfConfig Current();
  /// It is asked for, and it is there.
  bool UsesPdfium() const;

  static void Fields(auto& field, auto& self) {
    field("Renderer", self.Renderer);
    field("Dpi", self.Dpi);
  }
};

}  // namespace Ivra::DocumentConversionPlugin
