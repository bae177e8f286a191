#include "Ivra.Framework/Imaging/Internal/Jpeg.h"

#include <QImageReader>
#include <QtEndian>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/Engines/InksEngine.h"
#include "Ivra.Platform/Engines.h"

namespace Ivra::Framework {
namespace {

/// The size of a picture that mixes each pixel of four inks. Nothing for all others.
std::optional<QSize> sizeOfInked(QIODevice& device) {
  const QScopeGuard rewinding([&device, start = device.pos()] { device.seek(start); });
  device.skip(2);
  for (;;) {
    const QByteArray head = device.read(4);  // Of a segment: a mark of two bytes, and the length from there on.
    if (head.size() < 4 || head[0] != '\xFF') return {};
    const uchar mark = head[1];
    const bool isTable = mark == 0xC4 || mark == 0xC8 || mark == 0xCC;
    if (mark >= 0xC0 && mark <= 0xCF && !isTable) {
      const QByteArray frame = device.read(6);
      if (frame.size() < 6 || frame[5] != 4) return {};
      return QSize(qFromBigEndian<quint16>(frame.constData() + 3), qFromBigEndian<quint16>(frame.constData() + 1));
    }
    device.skip(qFromBigEndian<quint16>(head.constData() + 2) - 2);
  }
}

const IInksEngine* inksEngine() try {
  static const auto* engine = static_cast<const IInksEngine*>(Platform::LoadEngine("InksEngine"));
  return engine;
} catch (const std::runtime_error& failure) {
  Logger("Imaging").Error(QString::fromLocal8Bit(failure.what()));
  return nullptr;
}

}  // namespace

int ShrinkingOf(QSize size, std::optional<int> maxSize) {
  const int longer = std::max(size.width(), size.height());
  const qint64 bytes = 4 * qint64(size.width()) * size.height(), limit = qint64(QImageReader::allocationLimit()) << 20;
  const auto isTooMuch = [&](int shrinking) {
    const int half = 2 * shrinking;
    const bool isExact = longer == half * maxSize.value_or(0) && size.width() % half == 0 && size.height() % half == 0;
    return bytes > limit * shrinking * shrinking || (maxSize && longer >= 3 * *maxSize * shrinking) || isExact;
  };
  int shrinking = 1;
  while (shrinking < 8 && isTooMuch(shrinking)) shrinking *= 2;
  return shrinking;
}

std::optional<QImage> ReadInkedJpeg(QIODevice& device, std::optional<int> maxSize) {
  const std::optional<QSize> size = sizeOfInked(device);
  if (!size) return {};
  const int shrinking = ShrinkingOf(*size, maxSize);
  const qint64 bytes = 4 * qint64(size->width() / shrinking) * (size->height() / shrinking);
  const IInksEngine* const engine = inksEngine();
  if (!engine || bytes > qint64(QImageReader::allocationLimit()) << 20) return {};
  const QScopeGuard rewinding([&device, start = device.pos()] { device.seek(start); });
  const QImage image = engine->ReadJpeg(device.readAll(), shrinking);
  return image.isNull() ? std::nullopt : std::optional(image);
}

}  // namespace Ivra::Framework
