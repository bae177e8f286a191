#include "Ivra.Framework/Imaging/Internal/Orientation.h"

#include <QDataStream>
#include <QtEndian>

namespace Ivra::Framework {
namespace {

constexpr qint64 largestExif = 1 << 16;  // As in a JPEG.

/// For a PNG whose pixels have begun. They may fill thousands of blocks, and a look at each would read the whole file.
QByteArray readExifBehindPixels(QIODevice& device) {
  device.seek(std::max(device.pos(), device.size() - largestExif));
  const QByteArray end = device.readAll();
  const qsizetype mark = end.lastIndexOf("eXIf");
  return mark < 0 ? QByteArray() : end.mid(mark + 4);
}

/// The EXIF block of a PNG or WebP, or nothing. Skips all other blocks unread.
QByteArray readExif(QIODevice& device, bool isPng) {
  const QScopeGuard rewinding([&device, start = device.pos()] { device.seek(start); });
  device.skip(isPng ? 8 : 12);
  for (;;) {
    const QByteArray head = device.read(8);
    if (head.size() < 8) return {};
    const qint64 length = isPng ? qFromBigEndian<quint32>(head.data()) : qFromLittleEndian<quint32>(head.data() + 4);
    if (isPng ? head.endsWith("eXIf") : head.startsWith("EXIF")) return device.read(std::min(length, largestExif));
    if (isPng && head.endsWith("IDAT")) return readExifBehindPixels(device);
    device.skip(length + (isPng ? 4 : length % 2));  // A PNG's block ends with a checksum, a WebP's at an even place.
  }
}

QImageIOHandler::Transformations orientationIn(QByteArray exif) {
  using enum QImageIOHandler::Transformation;
  constexpr std::array turns{TransformationNone,     TransformationNone,
                             TransformationMirror,   TransformationRotate180,
                             TransformationFlip,     TransformationFlipAndRotate90,
                             TransformationRotate90, TransformationMirrorAndRotate90,
                             TransformationRotate270};
  constexpr quint16 orientationTag = 0x0112;

  if (exif.startsWith("Exif")) exif.remove(0, 6);  // A JPEG's mark, which some programs copy too.
  QDataStream data(exif);
  if (exif.startsWith("II")) data.setByteOrder(QDataStream::LittleEndian);
  quint32 byteOrder = 0, directory = 0;
  quint16 entries = 0;
  data >> byteOrder >> directory;
  if (!data.device()->seek(directory)) return TransformationNone;
  for (data >> entries; entries > 0 && data.status() == QDataStream::Ok; --entries) {
    quint16 tag = 0, type = 0, value = 0, padding = 0;
    quint32 count = 0;
    data >> tag >> type >> count >> value >> padding;
    if (tag == orientationTag && value < turns.size()) return turns[value];
  }
  return TransformationNone;
}

}  // namespace

QImageIOHandler::Transformations ReadOrientation(QImageReader& reader) {
  // Qt's readers of these two overlook it.
  const bool isPng = reader.format() == "png";
  if (isPng || reader.format() == "webp") return orientationIn(readExif(*reader.device(), isPng));
  return reader.transformation();
}

QImage Turned(QImage image, QImageIOHandler::Transformations turn) {
  image = std::move(image).mirrored(turn & QImageIOHandler::TransformationMirror,
                                    turn & QImageIOHandler::TransformationFlip);
  return turn & QImageIOHandler::TransformationRotate90 ? image.transformed(QTransform().rotate(90)) : image;
}

}  // namespace Ivra::Framework
