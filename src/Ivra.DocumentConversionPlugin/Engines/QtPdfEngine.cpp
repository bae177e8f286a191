#include <QPainter>
#include <QPdfDocument>
#include <algorithm>

#include "Ivra.DocumentConversionPlugin/Engines/PdfEngines.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

/// In place: new memory for so many pixels would take longer than the painting.
QImage onWhitePaper(QImage page) {
  if (page.isNull()) return page;
  page.convertTo(QImage::Format_ARGB32_Premultiplied);
  QPainter painter(&page);
  painter.setCompositionMode(QPainter::CompositionMode_DestinationOver);
  painter.fillRect(page.rect(), Qt::white);
  painter.end();
  page.reinterpretAsFormat(QImage::Format_RGB32);
  return page;
}

class QtPdfEngine final : public IPdfDrawingEngine {
 public:
  // Opening anew is cheap, and lets go of the pictures that an open document would keep decoded.
  QImage Draw(const QString& path, int index, int longerSide, int most) const override {
    QPdfDocument document;
    if (document.load(path) != QPdfDocument::Error::None) return {};
    const QSizeF points = document.pagePointSize(index);
    if (points.isEmpty()) return {};
    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdfDocumentRenderOptions::RenderFlag::Annotations);
    const int sharp = static_cast<int>(std::min<double>(most, std::max(points.width(), points.height()) * 150 / 72));
    const int side = std::max(longerSide, sharp);
    const QSize pixels = points.scaled(side, side, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
    return onWhitePaper(document.render(index, pixels, options));
  }
};

const QtPdfEngine engine;

}  // namespace

extern "C" const IPdfDrawingEngine* const IvraEngine = &engine;

}  // namespace Ivra::DocumentConversionPlugin
