#include <QPdfDocument>

#include "Ivra.DocumentConversionPlugin/Engines/PdfEngines.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

class QtPdfEngine final : public IPdfDrawingEngine {
 public:
  // Opening anew is cheap, and lets go of the pictures that an open document would keep decoded.
  QImage Draw(const QString& path, int index, int longerSide) const override {
    QPdfDocument document;
    if (document.load(path) != QPdfDocument::Error::None) return {};
    const QSizeF points = document.pagePointSize(index);
    if (points.isEmpty()) return {};
    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdfDocumentRenderOptions::RenderFlag::Annotations);
    const QSize pixels = points.scaled(longerSide, longerSide, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
    return document.render(index, pixels, options);
  }
};

const QtPdfEngine engine;

}  // namespace

extern "C" const IPdfDrawingEngine* const IvraEngine = &engine;

}  // namespace Ivra::DocumentConversionPlugin
