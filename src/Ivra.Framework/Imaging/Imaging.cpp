#include "Ivra.Framework/Imaging/Imaging.h"

#include <QBuffer>
#include <QColorSpace>
#include <QColorTransform>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>
#include <QRgba64>
#include <QtEndian>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/Internal/Jpeg.h"
#include "Ivra.Framework/Imaging/Internal/Orientation.h"
#include "Ivra.Framework/Imaging/MediaProbe.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Framework {
namespace {

constexpr Logger logger{"Imaging"};

/// What one decoded picture may take: enough for a plan of A0 at 300 dpi.
constexpr int largestPictureInMb = 640;

bool isTexture(QIODevice& device) { return device.peek(4) == "DDS "; }

bool isPackaged(const QIODevice& device) {
  const auto* file = qobject_cast<const QFile*>(&device);
  return file && FilePath(file->fileName()).IsResource();
}

/// Lets in only what is made of pixels. A drawing (SVG) shows whatever file of this disk it names, and reads it even to
/// tell its own size: so the format is asked for first, and only the program's own pictures may be drawings.
void prepare(QImageReader& reader) {
  [[maybe_unused]] static const bool isLimitSet = (QImageReader::setAllocationLimit(largestPictureInMb), true);
  static const QList<QByteArray> formats{"png", "jpeg", "bmp", "gif", "webp", "tiff", "ico"};
  // Qt looks for it under one lock for all pictures. A disk that fell silent meanwhile would hold up each of them.
  QByteArray start = reader.device()->peek(1 << 12);
  QBuffer copy(&start);
  copy.open(QIODevice::ReadOnly);
  const QByteArray format = QImageReader::imageFormat(&copy);
  if (!formats.contains(format) && !isTexture(*reader.device()) && !isPackaged(*reader.device())) {
    logger.Info("A picture of the format \"" + format + "\" is not read.");
    throw InvalidDataException(Res::Get("Imaging.CannotRead"));
  }
  reader.setFormat(format);
  reader.setAutoTransform(false);
  reader.canRead();  // Makes its decoder under that lock, too: now, while the device still has that start at hand.
}

[[noreturn]] void failToRead(const QImageReader& reader) {
  logger.Info("A picture cannot be read: " + reader.errorString());
  throw InvalidDataException(Res::Get("Imaging.CannotRead"));
}

/// Qt garbles a PNG of 16-bit colours of which one is transparent, and shows stray memory in it. Nothing for all
/// others. They are read without the chunk that names that colour, which is then cleared here.
std::optional<QImage> readDeepPngWithClearColor(QIODevice& device) {
  constexpr qsizetype headerSize = 33, chunkFrame = 12;  // The latter is a chunk's length, type and checksum.
  const QByteArray header = device.peek(headerSize);
  constexpr char depth = 16, rgb = 2;
  if (header.size() < headerSize || !header.startsWith("\x89PNG") || header[24] != depth || header[25] != rgb)
    return {};

  const QScopeGuard rewinding([&device, start = device.pos()] { device.seek(start); });
  QByteArray png = device.readAll();
  for (qsizetype at = headerSize; at + chunkFrame <= png.size();) {
    const qsizetype length = qFromBigEndian<quint32>(png.constData() + at);
    const QByteArray type = png.mid(at + 4, 4);
    if (type == "IDAT" || length > png.size() - at - chunkFrame) break;
    if (type != "tRNS" || length != 6) {
      at += chunkFrame + length;
      continue;
    }
    std::array<quint16, 3> clear;
    qFromBigEndian<quint16>(png.constData() + at + 8, clear.size(), clear.data());
    png.remove(at, chunkFrame + length);

    QBuffer buffer(&png);
    QImage image = QImageReader(&buffer, "png").read().convertToFormat(QImage::Format_RGBA64);
    for (int y = 0; y < image.height(); ++y)
      for (QRgba64& pixel : std::span(reinterpret_cast<QRgba64*>(image.scanLine(y)), size_t(image.width())))
        if (std::array{pixel.red(), pixel.green(), pixel.blue()} == clear) pixel = {};
    return image.isNull() ? std::nullopt : std::optional(image);
  }
  return {};
}

/// What Qt would show in wrong colours; nothing for all others. For a reader that has read nothing yet.
std::optional<QImage> readWithoutQt(QImageReader& reader, std::optional<int> maxSize) {
  if (reader.format() == "jpeg") return ReadInkedJpeg(*reader.device(), maxSize);
  return readDeepPngWithClearColor(*reader.device());
}

QImage read(QImageReader& reader) {
  QIODevice& device = *reader.device();
  if (isTexture(device)) {  // Qt has no reader for these textures, but the decoders of videos have.
    const QScopeGuard rewinding([&device, start = device.pos()] { device.seek(start); });
    if (const std::optional<QImage> texture = ReadMediaStill(device, std::numeric_limits<int>::max())) return *texture;
  }
  QImage image = reader.read();
  if (image.isNull()) failToRead(reader);
  return image;
}

/// Some cameras tell Adobe RGB only by this entry of a JPEG's EXIF block, and write no profile.
bool isInAdobeRgb(QIODevice& device) {
  constexpr qint64 longestBlock = 1 << 16;
  const QByteArray start = device.peek(longestBlock);
  return start.contains(QByteArray::fromHex("0001 0002 00000004") + "R03") ||
         start.contains(QByteArray::fromHex("0100 0200 04000000") + "R03");
}

/// Photos in Adobe RGB or Display P3 look dull where their numbers are taken for a screen's. Most others are in its
/// colours already, or as good as these, and stay as they are.
void turnIntoScreenColors(QImage& image) {
  if (!image.colorSpace().isValid()) return;
  const QColorTransform toScreen = image.colorSpace().transformationToColorSpace(QColorSpace::SRgb);
  const auto changes = [&](QRgb color) {
    const QRgb seen = toScreen.map(color);
    return std::max({std::abs(qRed(seen) - qRed(color)), std::abs(qGreen(seen) - qGreen(color)),
                     std::abs(qBlue(seen) - qBlue(color))}) > 2;
  };
  constexpr std::array samples{0xFFC06060, 0xFF60C060, 0xFF6060C0};
  const bool isDamaged = changes(0xFFFFFFFF);  // White is white in all of them.
  if (!isDamaged && std::ranges::any_of(samples, changes)) image.convertToColorSpace(QColorSpace::SRgb);
}

QByteArray encode(QImage image, std::optional<int> maxSize, const char* format, int quality) {
  if (maxSize && !image.isNull())
    image = image.scaled(WithLongerSide(image.size(), *maxSize), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  QBuffer buffer;
  QImageWriter writer(&buffer, format);
  writer.setQuality(quality);
  if (!writer.write(image)) throw InvalidDataException("The picture could not be written: " + writer.errorString());
  return buffer.data();
}

}  // namespace

BitmapRotation ToBitmapRotation(int degrees) {
  if (degrees % 90 != 0 || degrees <= -360 || degrees >= 360) return BitmapRotation::None;
  return static_cast<BitmapRotation>((degrees + 360) % 360 / 90);
}

QSize WithLongerSide(QSize size, int length) {
  const qint64 longer = std::max({size.width(), size.height(), 1});
  const auto scaled = [&](qint64 side) {
    return static_cast<int>(std::max<qint64>(1, (side * length + longer / 2) / longer));
  };
  return {scaled(size.width()), scaled(size.height())};
}

QSize FitWithin(QSize size, int maxSize) {
  return std::max(size.width(), size.height()) > maxSize ? WithLongerSide(size, maxSize) : size;
}

QImage DecodeImage(QIODevice& device, std::optional<int> maxSize, int rotation) {
  QImageReader reader(&device);
  prepare(reader);
  const std::optional<QImage> apart = readWithoutQt(reader, maxSize);
  const bool isAdobeRgb = reader.format() == "jpeg" && isInAdobeRgb(device);
  const auto turn = ReadOrientation(reader);
  // All else that a reader scales is coarse.
  if (const int shrinking = reader.format() == "jpeg" ? ShrinkingOf(reader.size(), maxSize) : 1; shrinking > 1)
    reader.setScaledSize(
        QSize(reader.size().width() / shrinking, reader.size().height() / shrinking).expandedTo({1, 1}));
  QImage image = apart ? *apart : read(reader);
  // Before it is scaled: that would blend a palette's numbers, and the colours of clear pixels.
  image.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
  if (maxSize) image = image.scaled(FitWithin(image.size(), *maxSize), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  if (isAdobeRgb && !apart && !image.colorSpace().isValid()) image.setColorSpace(QColorSpace::AdobeRgb);
  turnIntoScreenColors(image);
  return Turned(std::move(image), turn)
      .transformed(QTransform().rotate(90 * static_cast<int>(ToBitmapRotation(rotation))));
}

QImage SampleImage(QIODevice& device, int maxWidth) {
  const auto sampled = [&](QSize size) {
    return size.width() > maxWidth ? size.scaled(maxWidth, size.height(), Qt::KeepAspectRatio).expandedTo({1, 1})
                                   : size;
  };
  QImageReader reader(&device);
  prepare(reader);
  const std::optional<QImage> apart = readWithoutQt(reader, maxWidth);
  if (reader.format() == "jpeg") {  // Other formats are decoded whole anyway, and would then be blended.
    reader.setQuality(0);
    reader.setScaledSize(sampled(reader.size()));
  }
  const QImage image = apart ? *apart : read(reader);
  return image.scaled(sampled(image.size())).convertToFormat(QImage::Format_ARGB32);
}

QSize ReadImageSize(QIODevice& device) {
  QImageReader reader(&device);
  prepare(reader);
  const auto turn = ReadOrientation(reader);
  const QSize size = reader.size().isEmpty() ? read(reader).size() : reader.size();
  return turn & QImageIOHandler::TransformationRotate90 ? size.transposed() : size;
}

bool HasClearEdge(const QImage& image) {
  if (!image.hasAlphaChannel()) return false;
  constexpr int opaque = 250;
  const QRect inner = image.rect().adjusted(1, 1, -1, -1);  // Scaling may have blended the outermost pixels.
  const auto isClear = [&](int x, int y) { return qAlpha(image.pixel(x, y)) < opaque; };
  for (int x = inner.left(); x <= inner.right(); ++x)
    if (isClear(x, inner.top()) || isClear(x, inner.bottom())) return true;
  for (int y = inner.top(); y <= inner.bottom(); ++y)
    if (isClear(inner.left(), y) || isClear(inner.right(), y)) return true;
  return false;
}

QImage OnGround(const QImage& image, QColor ground) {
  if (!image.hasAlphaChannel()) return image.convertToFormat(QImage::Format_RGB32);
  QImage opaque(image.size(), QImage::Format_RGB32);
  opaque.fill(ground);
  QPainter(&opaque).drawImage(opaque.rect(), image);
  return opaque;
}

QByteArray EncodePng(const QImage& image, std::optional<int> maxSize) { return encode(image, maxSize, "png", -1); }

QByteArray EncodeJpeg(const QImage& image, std::optional<int> maxSize, double quality) {
  return encode(OnGround(image), maxSize, "jpeg", qRound(std::clamp(quality, 0.0, 1.0) * 100));
}

QByteArray EncodeBmp(const QImage& image) { return encode(OnGround(image), {}, "bmp", -1); }

QByteArray EncodeWebp(const QImage& image) { return encode(image, {}, "webp", 100); }

Task<QImage> DecodeImageAsync(std::shared_ptr<ByteStream> stream, std::optional<int> maxSize, int rotation) {
  return ReadInBackground(std::move(stream), [=](QIODevice& device) { return DecodeImage(device, maxSize, rotation); });
}

Task<QImage> DecodeImageAsync(std::shared_ptr<IIvraFile> file, std::optional<int> maxSize, int rotation) {
  return ReadPictureAsync(std::move(file), [=](QIODevice& device) { return DecodeImage(device, maxSize, rotation); });
}

Task<QByteArray> ToPngAsync(QImage image, std::optional<int> maxSize) {
  return RunInBackground([=] { return EncodePng(image, maxSize); });
}

Task<QByteArray> ToJpegAsync(QImage image, std::optional<int> maxSize, double quality) {
  return RunInBackground([=] { return EncodeJpeg(image, maxSize, quality); });
}

Task<> ToJpegAsync(QImage image, std::shared_ptr<IIvraFile> file, double quality) {
  co_await file->WriteBytesAsync(co_await ToJpegAsync(image, std::nullopt, quality));
}

Task<> ToStreamAsync(QImage image, std::shared_ptr<ByteStream> target, std::optional<int> maxSize, bool png,
                     double quality) {
  co_await target->WriteAsync(co_await (png ? ToPngAsync(image, maxSize) : ToJpegAsync(image, maxSize, quality)));
  co_await target->SetSizeAsync(target->Position());
}

}  // namespace Ivra::Framework
