#include "Ivra.DocumentConversionPlugin/Export/ProductsheetExporter.h"

#include "Ivra.DocumentConversionPlugin/Export/PdfComposition.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

constexpr auto fontFamily = "Inter";
// In points.
constexpr double titleSize = 20;
constexpr double subtitleSize = 16;
constexpr double labelSize = 13;
constexpr double valueSize = 11;
constexpr double indent = 12;
constexpr double gapBelowTitles = 30;
constexpr double gapBetweenRows = 12;
constexpr double gapBelowLabel = 2;

TextParagraph titleLine(const QString& text, double size) {
  return {.Runs = {{text, size, /*IsBold=*/true}}, .Alignment = Qt::AlignHCenter};
}

}  // namespace

Task<> ProductsheetExporter::ExportProductsheetAsync(QString title, QString subtitle,
                                                     std::vector<ProductSheetInfo> infos, ExportData data) {
  std::vector<TextParagraph> text{titleLine(title, titleSize)};
  if (!subtitle.isEmpty()) text.push_back(titleLine(subtitle, subtitleSize));
  double gap = gapBelowTitles;
  for (const ProductSheetInfo& info : infos) {
    if (info.DisableExport) continue;
    text.push_back({.Runs = {{info.Label, labelSize, /*IsBold=*/true}}, .Indent = indent, .GapAbove = gap});
    text.push_back({.Runs = {{info.Value, valueSize}}, .Indent = indent, .GapAbove = gapBelowLabel});
    gap = gapBetweenRows;
  }
  PdfComposition pdf;
  co_await pdf.AddTextAsync(std::move(text), fontFamily);
  co_await pdf.SaveAsync(data.Stream, data.Progress.CancellationToken);
}

}  // namespace Ivra::DocumentConversionPlugin
