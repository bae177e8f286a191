#pragma once
#include "Ivra.DocumentConversionPlugin/Engines/PdfEngines.h"
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Platform/Storage/FilePath.h"
#include "Ivra.Sdk/Documents/ISlideshowFileImporter.h"

// Failures say in the user's words what is wrong. Each engine is loaded at its first use.
namespace Ivra::DocumentConversionPlugin {

/// Engines serve one document at a time, and so read only from the program's own drive, which surely answers. What lies
/// elsewhere, in a zip or in a cloud is copied to `copy` first; from another drive one after the other.
Task<FilePath> PathOnDiskAsync(std::shared_ptr<Framework::IIvraFile> file, FilePath copy, Sdk::Urgency urgency = {});

/// As `DrawPdfPage`, in a process of its own: that takes longer to start, but waits for no other page.
Task<QImage> DrawPdfPageElsewhereAsync(FilePath file, int index, int longerSide, int most);

// For the pool.

/// Looks at no page's content, and so is quick for any number of pages.
std::vector<PdfPage> ReadPdf(const FilePath& file);
/// The file to draw pages from: `copy`, which it then writes, if there are form fields to be seen, else `file`.
FilePath DrawablePdf(const FilePath& file, const FilePath& copy);
void WritePdf(const std::vector<PdfPart>& parts, const FilePath& file);
/// By Qt's renderer. `longerSide` and `most` as in `IPdfDrawingEngine`.
QImage DrawPdfPage(const FilePath& file, int index, int longerSide, int most = 0);

}  // namespace Ivra::DocumentConversionPlugin
