#include "Ivra.DocumentConversionPlugin/Export/PdfComposition.h"

#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

QByteArray packRows(const QImage& plane) {
  const int rowLength = plane.width() * plane.depth() / 8;
  QByteArray rows;
  rows.reserve(qsizetype(rowLength) * plane.height());
  for (int y = 0; y < plane.height(); ++y) rows.append(QByteArrayView(plane.constScanLine(y), rowLength));
  return qCompress(rows).mid(4);  // Without the length that Qt puts first.
}

/// A photo shows so many in its first rows.
bool hasFewColors(const QImage& picture) {
  constexpr qsizetype most = 4096;
  QSet<QRgb> colors;
  QRgb last = 0;
  for (int y = 0; y < picture.height(); ++y)
    for (const QRgb color : std::span(reinterpret_cast<const QRgb*>(picture.constScanLine(y)), picture.width())) {
      if (std::exchange(last, color) == color) continue;
      colors.insert(color);
      if (colors.size() > most) return false;
    }
  return true;
}

void write(const QByteArray& bytes, const FilePath& file) {
  Disk::WriteNew(file, [&](Disk::OpenFile& output) { output.WriteAt(0, bytes); });
}

}  // namespace

PackedPicture Pack(const QImage& picture, bool wasLossless) {
  const QImage opaque = OnGround(picture);
  if (!wasLossless && !hasFewColors(opaque)) return {opaque.size(), EncodeJpeg(opaque), /*IsJpeg=*/true};
  return {opaque.size(), packRows(opaque.convertToFormat(QImage::Format_RGB888)), /*IsJpeg=*/false};
}

PdfOverlay ToOverlay(const Sdk::PageOverlay& drawn) {
  const QImage plain = drawn.Picture.convertToFormat(QImage::Format_ARGB32);
  return {plain.size(), packRows(plain.convertToFormat(QImage::Format_RGB888)),
          packRows(plain.convertToFormat(QImage::Format_Alpha8)), drawn.Margins};
}

Task<FilePath> PdfComposition::NewScratchFileAsync() {
  co_await RunInBackground([folder = _scratch.Path()] { Disk::CreateFolder(folder); });
  co_return _scratch.Path() / QString("%1.pdf").arg(++_scratchFiles);
}

Task<> PdfComposition::AddPictureAsync(QImage picture, double pointsInAPixel, std::vector<PdfLink> links) {
  co_await AddPackedAsync(co_await RunInBackground([picture] { return Pack(picture); }), pointsInAPixel,
                          std::move(links));
}

Task<> PdfComposition::AddPackedAsync(PackedPicture picture, double pointsInAPixel, std::vector<PdfLink> links) {
  const FilePath file = co_await NewScratchFileAsync();
  co_await RunInBackground([=] { write(picture.Bytes, file); });
  Add(PdfPicturePage{QSizeF(picture.Pixels) * pointsInAPixel, picture.Pixels, file.ToString(), picture.IsJpeg,
                     std::move(links)});
}

Task<> PdfComposition::AddTextAsync(std::vector<TextParagraph> paragraphs, QString fontFamily) {
  const FilePath file = co_await NewScratchFileAsync();
  co_await RunInBackground([=] { write(PrintTextPages(paragraphs, fontFamily), file); });
  Add(PdfFilePages{.Path = file.ToString()});
}

Task<> PdfComposition::SaveAsync(std::shared_ptr<ByteStream> target, std::stop_token token) {
  ThrowIfStopped(token);
  if (_parts.empty()) throw InvalidOperationException(Res::Get("Documents.Export.Nothing"));
  FilePath file;
  if (const auto* alone = std::get_if<PdfFilePages>(&_parts.front());
      alone && _parts.size() == 1 && alone->Turn == 0 && alone->Overlays.empty()) {
    file = FilePath(alone->Path);  // Nothing is left to do with it.
  } else {
    file = co_await NewScratchFileAsync();
    co_await RunInBackground([parts = _parts, file] { WritePdf(parts, file); });
  }
  const auto written = co_await Framework::FileStream::OpenAsync(file, Disk::OpenFile::Mode::Read);
  co_await written->CopyToAsync(target, token);
}

}  // namespace Ivra::DocumentConversionPlugin
