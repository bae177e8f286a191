#pragma once
#include <QImage>

#include "Ivra.Platform/Storage/FilePath.h"

/// Draws pages with the PDFium that LibreOffice brings.
namespace Ivra::DocumentConversionPlugin::PdfiumRenderer {

/// In pixels. A poster would else take half a gigabyte.
inline constexpr int LongestSide = 8192;

/// Loads nothing.
bool IsInstalled();

/// On white, with 300 pixels to the inch; `dpi` is only what the picture says of itself.
/// Loads the library at the first call. No two calls may run at the same time.
QImage RenderPageBitmap(const FilePath& file, int index, int dpi);

}  // namespace Ivra::DocumentConversionPlugin::PdfiumRenderer
