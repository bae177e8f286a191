#pragma once
#include <QFile>
#include <QImage>

#include "Ivra.Framework/Storage/IIvraFile.h"

// A `maxSize` is in pixels and concerns the longer side; a JPEG's `quality` goes from 0 to 1.
namespace Ivra::Framework {

enum class BitmapRotation { None, Clockwise90Degrees, Clockwise180Degrees, Clockwise270Degrees };
/// None for all but quarter turns.
BitmapRotation ToBitmapRotation(int degrees);

/// Both keep the proportions, and at least one pixel a side. The second never enlarges.
QSize WithLongerSide(QSize size, int length);
QSize FitWithin(QSize size, int maxSize);

// For the pool. What is no picture fails with `InvalidDataException`, and so does a drawing (SVG) that doesn't come
// with the program.

/// Upright by its orientation tag, then turned; made smaller to fit, never larger. In premultiplied ARGB, or in
/// `Format_RGB32` if the format has no transparency.
QImage DecodeImage(QIODevice& device, std::optional<int> maxSize = {}, int rotation = 0);
/// Single pixels, picked evenly and never blended, at most `maxWidth` in a row. Not turned; plain ARGB.
QImage SampleImage(QIODevice& device, int maxWidth);
/// The upright size, read without decoding.
QSize ReadImageSize(QIODevice& device);
/// Whether the ground shows through anywhere along its edges. Quick: the home thread may ask.
bool HasClearEdge(const QImage& image);
/// Opaque `Format_RGB32`: the ground shows where the picture is transparent.
QImage OnGround(const QImage& image, QColor ground = Qt::white);
/// The longer side becomes exactly `maxSize`: a small picture is enlarged.
QByteArray EncodePng(const QImage& image, std::optional<int> maxSize = {});
/// In colour, even if the picture is grey. What is transparent becomes white.
QByteArray EncodeJpeg(const QImage& image, std::optional<int> maxSize = {}, double quality = 0.9);
QByteArray EncodeBmp(const QImage& image);
/// Without loss.
QByteArray EncodeWebp(const QImage& image);

// The same from the home thread.

/// Runs one of these readers over the file, on the pool: `ReadPictureAsync(file, &ReadImageSize)`. Through a stream of
/// the file, a reader would take the program's own drawings for a stranger's.
template <class Read>
auto ReadPictureAsync(std::shared_ptr<IIvraFile> file, Read read) -> Task<std::invoke_result_t<Read&, QIODevice&>> {
  if (const auto path = file->DiskPath(); path && path->IsResource()) {
    co_return co_await RunInBackground([path = path->ToString(), read = std::move(read)]() mutable {
      QFile device(path);
      device.open(QIODevice::ReadOnly);
      return read(device);
    });
  }
  co_return co_await ReadInBackground(co_await file->OpenStreamForReadAsync(), std::move(read));
}
Task<QImage> DecodeImageAsync(std::shared_ptr<IIvraFile> file, std::optional<int> maxSize = {}, int rotation = 0);
Task<QImage> DecodeImageAsync(std::shared_ptr<ByteStream> stream, std::optional<int> maxSize = {}, int rotation = 0);
Task<QByteArray> ToPngAsync(QImage image, std::optional<int> maxSize = {});
Task<QByteArray> ToJpegAsync(QImage image, std::optional<int> maxSize = {}, double quality = 0.9);
/// Replaces the file's content whole.
Task<> ToJpegAsync(QImage image, std::shared_ptr<IIvraFile> file, double quality);
/// Writes from the stream's position on, and ends the stream there.
Task<> ToStreamAsync(QImage image, std::shared_ptr<ByteStream> target, std::optional<int> maxSize, bool png,
                     double quality = 0.9);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::DecodeImage, Framework::DecodeImageAsync, Framework::EncodeJpeg, Framework::EncodePng,
    Framework::OnGround, Framework::ToJpegAsync, Framework::ToPngAsync, Framework::ToStreamAsync;
}
