#pragma once
#include "Ivra.DocumentConversionPlugin/Engines/PdfEngines.h"
#include "Ivra.DocumentConversionPlugin/Export/TextPages.h"
#include "Ivra.DocumentConversionPlugin/Pdf/ScratchFolder.h"
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Storage/Streams/ByteStream.h"
#include "Ivra.Sdk/Export/IExportHelper.h"

namespace Ivra::DocumentConversionPlugin {

/// A picture as a page stores it.
struct PackedPicture {
  QSize Pixels;
  QByteArray Bytes;
  bool IsJpeg = true;
};

/// A PDF in the making, out of pictures, texts and other PDFs. It must outlive its tasks.
class PdfComposition {
 public:
  /// A free name for a file that lasts as long as this object.
  Task<FilePath> NewScratchFileAsync();

  /// A page that the picture fills. Links are in points.
  Task<> AddPictureAsync(QImage picture, double pointsInAPixel = 1, std::vector<PdfLink> links = {});
  Task<> AddPackedAsync(PackedPicture picture, double pointsInAPixel = 1, std::vector<PdfLink> links = {});
  /// As many pages as the text needs, at least one. See `PrintTextPages`.
  Task<> AddTextAsync(std::vector<TextParagraph> paragraphs, QString fontFamily);
  void Add(PdfPart pages) { _parts.push_back(std::move(pages)); }
  /// Fails where nothing was added.
  Task<> SaveAsync(std::shared_ptr<ByteStream> target, std::stop_token token);

 private:
  ScratchFolder _scratch;
  int _scratchFiles = 0;
  std::vector<PdfPart> _parts;
};

// For the pool.
/// A photo becomes a JPEG, which blurs colours. A picture with few colours keeps them, as does one that was lossless.
PackedPicture Pack(const QImage& picture, bool wasLossless = false);
PdfOverlay ToOverlay(const Sdk::PageOverlay& drawn);

}  // namespace Ivra::DocumentConversionPlugin
