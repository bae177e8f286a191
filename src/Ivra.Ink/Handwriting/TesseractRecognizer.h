#pragma once
#include "Ivra.Ink/Handwriting/IInkRecognizer.h"

namespace Ivra::Ink {

/// Shows a clean picture of each line to Tesseract, which is loaded at first use. That engine was made for print:
/// it reads block letters fairly, and joined writing poorly. Knows English and French.
class TesseractRecognizer final : public IInkRecognizer {
 public:
  /// Fails with a `NotSupportedException` where the engine or its languages are not installed.
  Task<QStringList> RecognizeAsync(std::vector<InkLine> lines, QLocale::Language language,
                                   std::stop_token token) override;
};

}  // namespace Ivra::Ink
